/*
 * Builds the storage paths for the photos and videos of an execution, from the organisation, the
 * execution, the item and the current time.
 */
import { extensaoDoVideo } from '../checklistMotor'

const agoraCurto = (): string => Date.now().toString(36)

/**
 * Characters outside letters, digits, underscore and hyphen are dropped from the item id, so a/b
 * becomes ab and cannot add a folder to the path.
 */
const comecoDe = (orgId: string, pasta: string, execId: string, itemId: string): string =>
  `orgs/${orgId}/${pasta}/${execId}/${itemId.replace(/[^\w-]/g, '')}-${agoraCurto()}`

/** `numero` conta as fotos do item, a partir de 1. */
export const caminhoDaFotoDoItem = (orgId: string, execId: string, itemId: string, numero: number): string =>
  `${comecoDe(orgId, 'checklists', execId, itemId)}-${numero}.jpg`

/**
 * A new name for the drawn copy: vidro-1.jpg becomes vidro-1-a, the time, then .jpg.
 */
export const caminhoDaFotoRiscada = (caminho: string): string => caminho.replace(/\.jpg$/, `-a${agoraCurto()}.jpg`)

export const caminhoDaFotoDaCorrecao = (orgId: string, execId: string, itemId: string): string =>
  `${comecoDe(orgId, 'checklists', execId, `acao-${itemId}`)}.jpg`

const tipoDe = (dataUrl: string): string => /^data:([^;,]+)/.exec(dataUrl)?.[1] ?? ''

export const caminhoDoVideo = (orgId: string, execId: string, itemId: string, dataUrl: string): string =>
  `${comecoDe(orgId, 'checklists_videos', execId, itemId)}.${extensaoDoVideo(tipoDe(dataUrl))}`
