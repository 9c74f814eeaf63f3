/*
 * Answers the four steps of storing and deleting relations with E_NOTIMPL, without touching
 * `source`.
 */
#include "fieldstore/relation_list.h"

HRESULT RelationList::StoreNew(IInsertCursorSource* source) { return E_NOTIMPL; }

HRESULT RelationList::StoreChanges(IInsertCursorSource* source) { return E_NOTIMPL; }

HRESULT RelationList::DeleteAll() { return E_NOTIMPL; }

HRESULT RelationList::FireEvents() { return E_NOTIMPL; }
