/*
 * Checks the draft of a contract amendment and turns it into the stored record. The caller
 * validates first, because building the record drops unusable values to null and reports nothing.
 * Both steps share one test for whether the contract's end date moves.
 */
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import type { AditivoDoContrato, Contrato } from '../../tipos'

export const TIPOS_DE_ADITIVO: Readonly<Record<string, string>> = {
  prazo: 'Prazo',
  valor: 'Valor',
  escopo: 'Escopo ou efetivo',
  outro: 'Outro',
}

export interface RascunhoDoAditivo extends Pick<AditivoDoContrato, 'tipo' | 'numero' | 'data' | 'descricao'> {
  mudarVigencia: boolean
  novaVigenciaFim: Dia
  valorMensalCentavos: number
}

/**
 * The switch may stay on after the type changes, so it counts for 'prazo' alone.
 */
const mudaAVigencia = ({ tipo, mudarVigencia }: RascunhoDoAditivo) => tipo === 'prazo' && mudarVigencia

export function problemaDoAditivo(
  aditivo: RascunhoDoAditivo,
  { vigenciaInicio }: Pick<Contrato, 'vigenciaInicio'>,
): string | null {
  if (!ehDiaIso(aditivo.data)) return 'Informe a data da assinatura.'
  if (!aditivo.descricao.trim()) return 'Descreva o que mudou.'
  if (!mudaAVigencia(aditivo)) return null
  if (!ehDiaIso(aditivo.novaVigenciaFim)) return 'Informe a vigência nova.'
  // ISO days compare correctly as text. An end equal to the start is refused too, and a contract
  // without a valid start skips this check.
  const cedoDemais = ehDiaIso(vigenciaInicio) && aditivo.novaVigenciaFim <= vigenciaInicio
  return cedoDemais ? 'A vigência nova termina antes do início do contrato.' : null
}

export function contratoComOAditivo(
  contrato: Pick<Contrato, 'aditivos'>,
  rascunho: RascunhoDoAditivo,
  por: string,
  agora: Date,
): Pick<Contrato, 'aditivos' | 'vigenciaFim'> {
  const { tipo, data, novaVigenciaFim, valorMensalCentavos } = rascunho
  const aditivo: AditivoDoContrato = {
    id: `a${agora.getTime().toString(36)}`,
    tipo,
    data,
    por,
    em: agora.toISOString(),
    numero: rascunho.numero.trim(),
    descricao: rascunho.descricao.trim(),
    novaVigenciaFim: tipo === 'prazo' && ehDiaIso(novaVigenciaFim) ? novaVigenciaFim : null,
    valorMensalCentavos: tipo === 'valor' && valorMensalCentavos > 0 ? valorMensalCentavos : null,
    aplicouVigencia: mudaAVigencia(rascunho),
  }
  // The end date is present only when it was applied, so spreading this result over a contract
  // otherwise keeps its current end.
  return {
    aditivos: [...(contrato.aditivos ?? []), aditivo],
    ...(aditivo.aplicouVigencia && { vigenciaFim: novaVigenciaFim }),
  }
}
