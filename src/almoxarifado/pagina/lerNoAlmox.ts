/*
 * Turns a scanned or typed text into an item, a document or a bem, in two stages that share one
 * result type. `lerNoAlmox` is synchronous and works only from the text and the items it is given;
 * what it does not recognise comes back as 'procurando'. `procurarNoAlmox` covers such codes by
 * trying the items first and then up to two server readings.
 */
import { onde } from '@nuvem/cliente/banco'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { lerEtiqueta } from '../bens/codigos'
import { acharItens, itemDoCodigo } from '../itens/acharItens'
import { lerCodigoDoAlmox } from '../saldos/codigos'
import type { ItemDoAlmoxarifado } from '../tiposDoMaterial'

export type ResultadoDaLeituraDoAlmox =
  | { tipo: 'item'; codigo: string; itemId: string; tamanho: string | null }
  | { tipo: 'documento'; codigo: string; documentoId: string }
  | { tipo: 'bem'; codigo: string; ativoId: string }
  | {
      tipo: 'nao-achou'
      codigo: string
      motivo: string /** Há itens com este texto no nome. */
      temParecidos?: boolean
    }
  | { tipo: 'procurando'; codigo: string }

const SEM_CADASTRO = 'É uma etiqueta do almoxarifado, mas o item dela não está mais no cadastro (foi apagado).'

type Itens = readonly ItemDoAlmoxarifado[]

/** O que se sabe do código sem perguntar ao servidor; nulo para um texto vazio. */
export function lerNoAlmox(texto: string, itens: Itens): ResultadoDaLeituraDoAlmox | null {
  const codigo = texto.trim()
  if (!codigo) return null
  const lido = lerCodigoDoAlmox(codigo, itens)
  if (lido?.tipo === 'documento') return { ...lido, codigo }
  // Only an item reading gets this far. A printed label can outlive its item, so the id is checked
  // against the list: 'ALMOX-ITEM|velho' with only 'luva' registered gives 'nao-achou'.
  if (lido)
    return itens.some(({ id }) => id === lido.itemId)
      ? { ...lido, codigo }
      : { tipo: 'nao-achou', codigo, motivo: SEM_CADASTRO }
  const ativoId = lerEtiqueta(codigo)
  return ativoId ? { tipo: 'bem', codigo, ativoId } : { tipo: 'procurando', codigo }
}

/** Um código que ninguém imprimiu: o do item, o número de um documento ou o de um bem, digitados. */
export async function procurarNoAlmox(codigo: string, itens: Itens): Promise<ResultadoDaLeituraDoAlmox> {
  // Used in both server queries, which compare by equality: 'mat-00012' is looked up as
  // 'MAT-00012'. The result keeps the code as it was typed.
  const emMaiusculas = codigo.toUpperCase()
  const item = itemDoCodigo(itens, codigo)
  if (item) return { tipo: 'item', codigo, itemId: item.id, tamanho: null }
  // The readings run in sequence, so a number found in both collections resolves to the document,
  // and `ativos` is not read at all.
  const [documento] = await lerUmaVez('almox_documentos', onde('numero', '==', emMaiusculas))
  if (documento) return { tipo: 'documento', codigo, documentoId: documento.id }
  const [bem] = await lerUmaVez('ativos', onde('patrimonio', '==', emMaiusculas))
  if (bem) return { tipo: 'bem', codigo, ativoId: bem.id }
  return {
    tipo: 'nao-achou',
    codigo,
    motivo: `"${codigo}" não é o código de nenhum item, documento ou bem.`,
    temParecidos: acharItens(itens, codigo).length > 0,
  }
}
