/*
 * Replays deliveries and returns to work out what each person or post holds, by item and size.
 * posseDoAlmox groups the documents by holder, possesDeUm feeds them line by line to moverPosse,
 * and fecharPosse derives the final balance and lateness. Between those steps a PosseAberta is
 * mutated: running totals, deliveries and open due dates. Order matters, because a return or a
 * loss can only be taken from deliveries already replayed.
 */
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { compararTexto } from '@/data/texto/basico'
import type {
  DestinoDoAlmoxarifado,
  DocumentoDoAlmoxarifado,
  LinhaDoDocumento,
  NaturezaDoItem,
} from '../tiposDoMaterial'
import { devolverDasEntregas, type Entrega, reporNasEntregas } from './devolverDasEntregas'
import { diaEmQueFoi, documentosQueValem } from './documentosQueValem'
import { emMilesimos, quantidadeDaLinha } from './quantidades'
import { chaveDaLinha } from './saldo'
import { chaveDoDestino } from './textosDoDocumento'

/** O que uma pessoa ou um posto tem de um item e tamanho. */
export interface PosseDoAlmox {
  /**
   * Holder type, holder id and line key joined together, as in "pessoa|ana|bota|40".
   */
  chave: string
  destinoTipo: 'pessoa' | 'posto'
  destinoId: string
  destinoNome: string
  itemId: string
  itemNome: string
  tamanho: string | null
  natureza: NaturezaDoItem
  entregue: number
  devolvido: number
  /** O que se perdeu e já se repôs. */
  perdido: number
  /**
   * Derived at the end as entregue less devolvido less perdido.
   */
  comEle: number
  /** O dia mais próximo em que algo ainda tem de voltar. */
  devolverAte: Dia | null
  /**
   * True only for the day it was computed with; estaAtrasada gives it again for another day.
   */
  atrasado: boolean
  ultimaEntrega: Dia
}

type DocumentoDaPosse = Pick<
  DocumentoDoAlmoxarifado,
  'tipo' | 'quando' | 'refaz' | 'destino' | 'motivo' | 'linhas' | 'estornadoPor' | 'estornaDocumentoId'
>

export interface QuemTem {
  tipo: 'pessoa' | 'posto'
  id: string
}

/** Nulo para um setor, que gasta o que recebe. */
export function quemTem(destino: DestinoDoAlmoxarifado | null | undefined): QuemTem | null {
  if (destino?.tipo === 'pessoa') return { tipo: 'pessoa', id: destino.funcionarioId }
  return destino?.tipo === 'posto' ? { tipo: 'posto', id: destino.postoId } : null
}

/**
 * A due date and how much of it is still out.
 */
interface PrazoAberto {
  dia: Dia
  quantidade: number
}

/** O que volta, ou se perdeu, abate primeiro o que vencia antes. */
function abater(prazos: readonly PrazoAberto[], saiu: number): PrazoAberto[] {
  // With 2 due on the 5th, 2 on the 10th and 2 on the 20th, taking 3 closes the 5th, leaves 1 on
  // the 10th and keeps the 20th whole.
  let sobra = saiu
  return prazos
    .toSorted((a, b) => (a.dia < b.dia ? -1 : Number(a.dia > b.dia)))
    .flatMap(prazo => {
      const abatido = Math.min(sobra, prazo.quantidade)
      // Rounded at each step, since 0.3 - 0.1 gives 0.19999999999999998 and such crumbs could keep
      // a closed date open.
      sobra = emMilesimos(sobra - abatido)
      const quantidade = emMilesimos(prazo.quantidade - abatido)
      return quantidade > 0 ? { ...prazo, quantidade } : []
    })
}

/**
 * Something due today is not late yet, and neither is a past date once nothing is left to return.
 */
export const estaAtrasada = (
  { devolverAte, comEle }: Pick<PosseDoAlmox, 'devolverAte' | 'comEle'>,
  hoje: Dia,
): boolean => devolverAte !== null && comEle > 0 && devolverAte < hoje

/** Por quem tem e, dentro de cada um, por item. Comparar nomes em português custa caro: cada um se compara uma vez só. */
function emOrdemDeQuemTem<P extends Pick<PosseDoAlmox, 'destinoNome' | 'itemNome'>>(posses: readonly P[]): P[] {
  // Holders who share a name fall into one group, so their entries are ordered together by item.
  const porNome = agruparPor(posses, ({ destinoNome }) => destinoNome)
  return [...porNome.keys()]
    .sort(compararTexto)
    .flatMap(nome => porNome.get(nome)!.sort((a, b) => compararTexto(a.itemNome, b.itemNome)))
}

interface PosseAberta {
  posse: PosseDoAlmox
  entregas: Entrega[]
  prazos: PrazoAberto[]
}

/**
 * Starting values, replaced as lines are replayed. Natureza changes only on a delivery, so a
 * holder known only by returns keeps 'consumo'.
 */
const semNada = ({ tipo, id }: QuemTem, { itemId, nome = '', tamanho }: LinhaDoDocumento): PosseAberta => ({
  posse: {
    chave: `${tipo}|${id}|${chaveDaLinha({ itemId, tamanho })}`,
    destinoTipo: tipo,
    destinoId: id,
    destinoNome: '',
    itemId,
    itemNome: nome,
    tamanho: tamanho || null,
    natureza: 'consumo',
    entregue: 0,
    devolvido: 0,
    perdido: 0,
    comEle: 0,
    devolverAte: null,
    atrasado: false,
    ultimaEntrega: '',
  },
  entregas: [],
  prazos: [],
})

function moverPosse(
  aberta: PosseAberta,
  documento: DocumentoDaPosse,
  linha: LinhaDoDocumento,
  quantidade: number,
): void {
  const { posse, entregas } = aberta
  const dia = diaEmQueFoi(documento)
  posse.destinoNome = documento.destino?.nome || posse.destinoNome
  if (documento.tipo === 'devolucao') {
    // Counts what devolverDasEntregas really took, not the line's quantity, so returning more than
    // is out does not make the balance negative.
    const devolvido = somaDe(devolverDasEntregas(entregas, linha, dia), ({ quanto }) => quanto)
    posse.devolvido = emMilesimos(posse.devolvido + devolvido)
    aberta.prazos = abater(aberta.prazos, devolvido)
    return
  }
  // The loss is settled before the new delivery is pushed; otherwise the replacement itself could
  // be taken as the lost piece.
  const perdido = somaDe(reporNasEntregas(entregas, linha, documento), ({ quanto }) => quanto)
  posse.perdido = emMilesimos(posse.perdido + perdido)
  aberta.prazos = abater(aberta.prazos, perdido)
  entregas.push({ data: dia, quantidade, quantidadeDevolvida: 0, quantidadePerdida: 0 })
  posse.entregue = emMilesimos(posse.entregue + quantidade)
  posse.ultimaEntrega = dia
  posse.natureza = linha.natureza ?? posse.natureza
  posse.itemNome = linha.nome || posse.itemNome
  // Without a valid day the quantity still counts as delivered but opens no due date.
  if (ehDiaIso(linha.devolverAte)) aberta.prazos.push({ dia: linha.devolverAte, quantidade })
}

function fecharPosse({ posse, prazos }: PosseAberta, hoje: Dia): PosseDoAlmox {
  posse.comEle = emMilesimos(posse.entregue - posse.devolvido - posse.perdido)
  // The list is unsorted here, as new dates are pushed at the end, so the earliest is searched
  // for; no open date gives null.
  posse.devolverAte = prazos.reduce<Dia | null>((cedo, { dia }) => (cedo && cedo < dia ? cedo : dia), null)
  posse.atrasado = estaAtrasada(posse, hoje)
  return posse
}

function possesDeUm(dono: QuemTem, documentos: readonly DocumentoDaPosse[], hoje: Dia): PosseDoAlmox[] {
  const porLinha = new Map<string, PosseAberta>()
  for (const documento of documentosQueValem(documentos))
    for (const linha of documento.linhas) {
      const quantidade = quantidadeDaLinha(linha)
      // A line without a usable quantity must not open an empty entry for its item.
      if (!quantidade) continue
      const chave = chaveDaLinha(linha)
      const aberta = porLinha.get(chave) ?? semNada(dono, linha)
      porLinha.set(chave, aberta)
      moverPosse(aberta, documento, linha, quantidade)
    }
  return Array.from(porLinha.values(), aberta => fecharPosse(aberta, hoje))
}

export function posseDoAlmox(documentos: readonly DocumentoDaPosse[], hoje: Dia): PosseDoAlmox[] {
  // Dropping destinations without a holder here is what makes the non-null assertions below hold.
  const movem = documentos.filter(({ tipo, destino }) => (tipo === 'saida' || tipo === 'devolucao') && quemTem(destino))
  const porDono = agruparPor(movem, ({ destino }) => chaveDoDestino(destino))
  return emOrdemDeQuemTem([...porDono.values()].flatMap(dele => possesDeUm(quemTem(dele[0]!.destino)!, dele, hoje)))
}

/** O que se cobra de volta: o emprestado e o que é da pessoa enquanto trabalha aqui. */
export const temDeVoltar = ({ natureza }: Pick<LinhaDoDocumento, 'natureza'>): boolean =>
  natureza === 'emprestimo' || natureza === 'pessoal'

/** Quanto fica com alguém, por item e tamanho (`chaveDaLinha`). */
export function saldoDoDestino(
  documentos: readonly DocumentoDaPosse[],
  { tipo, id }: QuemTem,
  soOQueVolta = false,
): Map<string, number> {
  const dele = documentos.flatMap(documento => {
    const dono = quemTem(documento.destino)
    const linhas = soOQueVolta ? documento.linhas.filter(temDeVoltar) : documento.linhas
    return dono?.tipo === tipo && dono.id === id ? { ...documento, linhas } : []
  })
  // Only comEle is read, and it does not depend on the day passed. Items fully returned stay in
  // the map with 0.
  return new Map(posseDoAlmox(dele, '').map(posse => [chaveDaLinha(posse), posse.comEle]))
}
