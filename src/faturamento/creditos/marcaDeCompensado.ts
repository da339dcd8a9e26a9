/*
 * Builds the invoice patches that set or undo the offset mark and decides whether a change of mark
 * is acceptable. Both patches go through trocarAMarca, which picks the retention to rewrite; the
 * invoice passed in is not changed.
 */
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { MINIMO_DO_MOTIVO, motivoBasta } from '../aprovar/alcadaDoFaturamento'
import type { Fatura, RetencoesDaFatura } from '../tipos'
import { creditosDeRetencao, diaDaCompensacao } from './creditosDeRetencao'

/**
 * Offsetting again drops the traces of an earlier undo, so a retention does not carry both at
 * once.
 */
function comMarcaDeCompensado(retencoes: RetencoesDaFatura, dia: Dia): RetencoesDaFatura {
  const {
    compensacaoDesfeitaEm: _em,
    compensacaoDesfeitaPor: _por,
    compensacaoDesfeitaMotivo: _motivo,
    ...resto
  } = retencoes
  return { ...resto, creditoCompensadoEm: dia }
}

export type QuemDesfaz = { hojeISO: Dia; por: string; motivo: string }

const semMarcaDeCompensado = (
  { creditoCompensadoEm: _, ...resto }: RetencoesDaFatura,
  { hojeISO, por, motivo }: QuemDesfaz,
): RetencoesDaFatura => ({
  ...resto,
  compensacaoDesfeitaEm: hojeISO,
  compensacaoDesfeitaPor: por,
  compensacaoDesfeitaMotivo: motivo.trim(),
})

/** Numa fatura emitida sem retenção, o crédito só existe no que o cliente informou: é ali que a marca fica. */
export const retencoesComAMarca = ({ retencoes, retencoesInformadas }: Fatura) => retencoes ?? retencoesInformadas

function trocarAMarca(fatura: Fatura, trocar: (retencoes: RetencoesDaFatura) => RetencoesDaFatura): Partial<Fatura> {
  const { retencoes, retencoesInformadas: informadas } = fatura
  if (!retencoesComAMarca(fatura)) throw new Error('A fatura não tem retenção gravada.')
  // The informed retention is rewritten when it is the only one or when it carries a mark itself.
  // Skipping the second case would leave the invoice offset after an undo, since diaDaCompensacao
  // falls back to it.
  return {
    ...(retencoes && { retencoes: trocar(retencoes) }),
    ...(informadas && (!retencoes || informadas.creditoCompensadoEm) && { retencoesInformadas: trocar(informadas) }),
  }
}

export const patchDaCompensacao = (fatura: Fatura, dia: Dia): Partial<Fatura> =>
  trocarAMarca(fatura, retencoes => comMarcaDeCompensado(retencoes, dia))

export function patchDaCompensacaoDesfeita(fatura: Fatura, quem: QuemDesfaz): Partial<Fatura> {
  if (!motivoBasta(quem.motivo))
    throw new Error(`Diga em poucas palavras por que está desfazendo (mínimo ${MINIMO_DO_MOTIVO} caracteres).`)
  return trocarAMarca(fatura, retencoes => semMarcaDeCompensado(retencoes, quem))
}

/** Só se compensa o crédito disponível, e só se desfaz dizendo por quê. */
export function marcaMudaComoDeve(antes: Fatura, depois: Fatura, hoje: Dia): boolean {
  const estava = diaDaCompensacao(antes)
  const esta = diaDaCompensacao(depois)
  if (estava === esta) return true
  // The state is judged on the invoice before the change, so moving the date of an existing mark
  // is refused: that credit is already 'compensado'.
  if (esta) return ehDiaIso(esta) && creditosDeRetencao([antes], hoje)[0]?.estado === 'disponivel'
  return motivoBasta(retencoesComAMarca(depois)?.compensacaoDesfeitaMotivo)
}
