#include "app/StoreManager.h"

#include "ExternalAPI.h"
#include "Qel.h"
#include "base/Log.h"
#include "bridges/purchase/InAppBillingService.h"
#include "datas/GameServices.h"
#include "datas/ItemPack.h"
#include "datas/UserData.h"
#include "definition/CommandName.h"
#include "events/ServiceEvent.h"
#include "events/StorePurchaseEvent.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "views/scene/popups/BuyCompletePopUp.h"
#include "views/scene/popups/MessagePopUp.h"
#include "views/scene/popups/OfferPopUp.h"

namespace dunmire {

static constexpr const char* PRODUCT_ROULETTE = "product_900"; ///< a spin of the wheel, which is used at once

// --- the device's store

void StoreManager::connect() {
    if (Qel::externalAPI().inAppPurchase().isInit()) return;
    std::vector<std::string> products;
    for (const StoreSetting& product : StoreSetting::getAll(Qel::services())) {
        // treasures have no price of their own; they are sold in packs only
        if (product.type() != StoreSetting::TYPE_JP_ITEM) products.push_back(product.id());
    }
    Qel::externalAPI().inAppPurchase().init(products);
}

void StoreManager::init() {
    InAppBillingService& store = Qel::externalAPI().inAppPurchase();
    store.on(StorePurchaseEvent::PURCHASE_SUCCESS, this, &StoreManager::store_onSuccess);
    store.on(StorePurchaseEvent::PURCHASE_ERROR, this, &StoreManager::store_onError);
    Qel::eventBus().on(StorePurchaseEvent::PURCHASE_CANCELED, this, &StoreManager::store_onCanceled);
}

void StoreManager::reset() {
    _buyers.clear();
    Qel::externalAPI().inAppPurchase().reset();
}

// --- buying

void StoreManager::buyProduct(int index, OnComplete onComplete, OnFailed onFailed) {
    const StoreSetting product = StoreSetting::getByIndex(Qel::services(), index);
    if (!product.isExists()) return Console::println(fmt::format("no product id :{}", index));
    buyProductById(product.id(), std::move(onComplete), std::move(onFailed));
}

void StoreManager::buyProductById(const std::string& id, OnComplete onComplete, OnFailed onFailed) {
    if (!StoreSetting::getById(Qel::services(), id).isExists()) return Console::println("no product id :" + id);
    InAppBillingService& store = Qel::externalAPI().inAppPurchase();
    // two fingers can press two buttons before the mask covers them
    const bool canBuy = store.isInit() && !store.isBuying();
    if (!store.isInit()) {
        // a purchase that waited for the store would come when the player has forgotten it
        connect();
        Qel::showMessage(Qel::getString(NOT_AVAILABLE));
    }
    if (!canBuy) {
        if (onFailed) onFailed();
        return;
    }
    _buyers.push_back({id, std::move(onComplete), std::move(onFailed)});
    store.purchase(id);
}

/// Removes the buyer from the list before the callback is called, because the callback may buy again. Empty if
/// the purchase has no buyer, for example if it is from an earlier session.
StoreManager::Buyer StoreManager::takeBuyer(const std::string& productId) {
    const auto found = std::ranges::find(_buyers, productId, &Buyer::productId);
    if (found == _buyers.end()) return {};
    Buyer buyer = std::move(*found);
    _buyers.erase(found);
    return buyer;
}

static std::string productOf(const Event& event) {
    const auto* receipt = event.data().handle<Receipt>();
    const std::string id = receipt ? receipt->productId() : "";
    Console::println("buy_onComplete :" + id);
    return id;
}

/// Marks the day's deal as sold. The server sells it once a day, so this also holds if its window is closed.
static void endDeal(const std::string& productId) {
    std::string& deal = Qel::userData().deal;
    const StoreSetting setting = StoreSetting::getById(Qel::services(), deal);
    for (const auto& [button, product] : setting.getPackage().entries())
        if (product.text() == productId) return deal.clear();
}

void StoreManager::store_onSuccess(Event& event) {
    const StoreSetting product = StoreSetting::getById(Qel::services(), productOf(event));
    auto pack = make<ItemPack>(Qel::services(), product,
                               [](double units) { return Qel::userData().getStoreCoin(units); });
    // the server may have credited a level or VIP points that the player has yet to collect
    if (const auto* receipt = event.data().handle<Receipt>(); receipt && !std::isnan(receipt->coins))
        pack->coins = receipt->coins;
    Qel::userData().expectItemPack(*pack);
    endDeal(product.id());
    if (const Buyer buyer = takeBuyer(product.id()); buyer.onComplete) buyer.onComplete(*pack);
    Qel::eventBus().dispatch(ServiceEvent::PURCHASE_COMPLETE, pack);
    fulfillOrder(pack);
}

void StoreManager::store_onError(Event& event) {
    // without a receipt the purchase in flight has failed; store_onCanceled() handles it by its product
    const std::string id = productOf(event);
    if (id.empty()) return;
    if (const Buyer buyer = takeBuyer(id); buyer.onFailed) buyer.onFailed();
}

void StoreManager::store_onCanceled(Event& event) {
    if (const Buyer buyer = takeBuyer(event.data()["productId"].text()); buyer.onFailed) buyer.onFailed();
}

// --- handing over

void StoreManager::fulfillOrder(Ref<ItemPack> pack) {
    const StoreSetting& product = pack->product();
    if (product.id() == PRODUCT_ROULETTE) {
        Qel::userData().addItemPack(*pack);
        Qel::scheduler().after(0.001, [] { Console::callCommand(CommandName::SHOW_ROTARY_TABLE_BONUS); });
    } else if (product.type() == StoreSetting::TYPE_PACK) {
        OfferPopUp::fulfillOrder(pack);
    } else {
        Qel::popupManager().push(make<BuyCompletePopUp>(pack));
    }
    // the deal is gone until the server offers a new one
    if (product.type() == StoreSetting::TYPE_PACK) Qel::userData().offer = -1;
}

}
