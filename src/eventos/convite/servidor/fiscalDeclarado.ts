import type { DadosFiscaisDoPrestador } from '../../tipos'
import type { Contribuinte } from '../cadastroPeloLink'

/** O que a pessoa disse de si fica à parte: só vale no recibo depois de alguém conferir. */
export const fiscalDeclarado = (
  prestadorId: string,
  contribuinte: Contribuinte,
  em: string,
): Omit<DadosFiscaisDoPrestador, 'id'> => ({
  prestadorId,
  nit: null,
  ehMei: null,
  outraFonte: null,
  outraFonteMes: null,
  outraFonteBaseCentavos: null,
  comprovanteDescricao: null,
  atualizadoPor: 'link de cadastro',
  atualizadoEmIso: em,
  comprovanteConferidoEm: null,
  comprovanteConferidoPor: null,
  comprovanteConferidoPorUid: null,
  declaradoNoCadastro: { ...contribuinte, em },
})
