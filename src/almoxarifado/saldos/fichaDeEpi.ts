/*
 * Builds one person's record of protective gear, and of uniforms on request, from the stock
 * documents. Reversed documents drop out and the rest are walked in the order they took place, so
 * a return or a replacement comes after the deliveries it refers to. Deliveries become rows, held
 * both in the result and in a map by line key; the two share the same objects, so a change made
 * through the map shows in the result. Overdue exchanges are marked at the end, once the last
 * delivery of each item and size is known.
 */
import { type Dia, somarDias } from '@/data/calendario/dias'
import type { CondicaoDaDevolucao, DocumentoDoAlmoxarifado, LinhaDoDocumento } from '../tiposDoMaterial'
import { devolverDasEntregas, reporNasEntregas } from './devolverDasEntregas'
import { diaDoDocumento, diaEmQueFoi, documentosQueValem } from './documentosQueValem'
import { quantidadeDaLinha } from './quantidades'
import { chaveDaLinha } from './saldo'

export interface LinhaDaFichaDeEpi {
  documentoId: string
  numero: string
  data: Dia
  /** Só se não foi nesse dia: o documento escreveu-se de novo depois. */
  entregueEm?: Dia
  itemId: string
  item: string
  categoria: 'epi' | 'uniforme'
  tamanho: string | null
  quantidade: number
  unidade: string
  ca: string | null
  caValidade: Dia | null
  caConsultadoEm: Dia | null
  proximaTroca: Dia | null
  /** Só na última entrega de cada item e tamanho. */
  trocaVencida: boolean
  assinadoPor: string | null
  /** O desenho está em `almox_assinaturas`, com o id do documento. */
  temAssinatura: boolean
  assinadoPeloDestinatario: boolean
  rostoEm: string | null
  motivo: string | null
  orientacaoPor: string | null
  quantidadeDevolvida: number
  /**
   * Stays null on a partial return: with 3 delivered, 1 returned and 1 lost, 2 is below 3 and the
   * row is still open.
   */
  devolvidoEm: Dia | null
  quantidadePerdida: number
  /** Quando se repôs o que se perdeu desta entrega. */
  repostoEm: Dia | null
  estadoNaDevolucao: CondicaoDaDevolucao | null
}

/**
 * Zero, negative, fractional or absent lifetimes give no date, so a 0 does not make the item due
 * on the day it was delivered.
 */
const proximaTroca = (data: Dia, vidaUtilDias: number | null | undefined): Dia | null =>
  vidaUtilDias && Number.isInteger(vidaUtilDias) && vidaUtilDias > 0 ? somarDias(data, vidaUtilDias) : null

function linhaEntregue(documento: DocumentoDoAlmoxarifado, linha: LinhaDoDocumento): LinhaDaFichaDeEpi {
  const { assinatura, assinadoPeloRosto, confirmacaoFacial } = documento
  // A drawn signature takes precedence; the face check fills `rostoEm` just when there is none and
  // the result is 'confere'.
  const peloRosto = !assinatura && assinadoPeloRosto && confirmacaoFacial?.resultado === 'confere'
  // A delivery of the 1st written again on the 10th shows the 10th here and the 1st in
  // `entregueEm`, and its lifetime runs from the 1st.
  const data = diaDoDocumento(documento)
  return {
    documentoId: documento.id,
    numero: documento.numero,
    data,
    ...(documento.refaz && { entregueEm: diaEmQueFoi(documento) }),
    itemId: linha.itemId,
    item: linha.nome ?? '',
    categoria: linha.categoria === 'uniforme' ? 'uniforme' : 'epi',
    tamanho: linha.tamanho || null,
    quantidade: quantidadeDaLinha(linha),
    unidade: linha.unidade || 'un',
    ca: linha.ca ?? null,
    caValidade: linha.caValidade ?? null,
    caConsultadoEm: linha.caConsultadoEm ?? null,
    proximaTroca: proximaTroca(diaEmQueFoi(documento), linha.vidaUtilDias),
    trocaVencida: false,
    assinadoPor: assinatura?.nome ?? null,
    temAssinatura: !!assinatura,
    assinadoPeloDestinatario: assinatura?.doDestinatario === true,
    rostoEm: peloRosto ? confirmacaoFacial.em : null,
    motivo: documento.motivo ?? null,
    orientacaoPor: documento.orientacaoPor ?? null,
    quantidadeDevolvida: 0,
    devolvidoEm: null,
    quantidadePerdida: 0,
    repostoEm: null,
    estadoNaDevolucao: null,
  }
}

function devolver(
  entregues: readonly LinhaDaFichaDeEpi[],
  linha: LinhaDoDocumento,
  documento: DocumentoDoAlmoxarifado,
): void {
  for (const { entrega } of devolverDasEntregas(entregues, linha, diaEmQueFoi(documento))) {
    // A later return overwrites the state left by an earlier one; a line without a state counts as
    // 'bom'.
    entrega.estadoNaDevolucao = linha.estado ?? 'bom'
    if (entrega.quantidadeDevolvida + entrega.quantidadePerdida >= entrega.quantidade)
      entrega.devolvidoEm = diaDoDocumento(documento)
  }
}

/**
 * Marca a troca vencida na última entrega de cada item e tamanho; as linhas vêm na ordem em que se entregaram. Com as
 * fichas de milhares de pessoas na tela, só se copia a linha que muda.
 */
export const marcarTrocasVencidas = (linhas: readonly LinhaDaFichaDeEpi[], hoje: Dia): LinhaDaFichaDeEpi[] =>
  linhas.map((linha, i) => {
    const { itemId, tamanho, proximaTroca: troca, devolvidoEm } = linha
    const ehOMesmo = (outra: LinhaDaFichaDeEpi) => outra.itemId === itemId && outra.tamanho === tamanho
    // Strictly before today: an exchange due today is not yet overdue. The search through the rows
    // comes last, so it runs just for rows that passed the cheaper tests.
    const trocaVencida = troca !== null && troca < hoje && !devolvidoEm && linhas.findLastIndex(ehOMesmo) === i
    return trocaVencida === linha.trocaVencida ? linha : { ...linha, trocaVencida }
  })

export function fichaDeEpi(
  documentos: readonly DocumentoDoAlmoxarifado[],
  funcionarioId: string,
  hoje: Dia,
  incluirUniformes = false,
): LinhaDaFichaDeEpi[] {
  const ficha: LinhaDaFichaDeEpi[] = []
  const porChave = new Map<string, LinhaDaFichaDeEpi[]>()
  for (const documento of documentosQueValem(documentos)) {
    const { tipo, destino, linhas } = documento
    if (destino?.tipo !== 'pessoa' || destino.funcionarioId !== funcionarioId) continue
    for (const linha of linhas) {
      const entra = linha.categoria === 'epi' || (incluirUniformes && linha.categoria === 'uniforme')
      if (!entra || !quantidadeDaLinha(linha)) continue
      const chave = chaveDaLinha(linha)
      const entregues = porChave.get(chave) ?? []
      if (tipo === 'devolucao') devolver(entregues, linha, documento)
      if (tipo !== 'saida') continue
      const entregue = linhaEntregue(documento, linha)
      // Runs before the new row joins the list, so a delivery is not taken as the replacement of
      // its own losses.
      for (const { entrega } of reporNasEntregas(entregues, linha, documento)) entrega.repostoEm = entregue.data
      ficha.push(entregue)
      porChave.set(chave, [...entregues, entregue])
    }
  }
  return marcarTrocasVencidas(ficha, hoje)
}
