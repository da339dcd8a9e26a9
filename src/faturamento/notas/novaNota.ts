/*
 * Turns a draft into the stored note, waiting in the queue, and supplies the made-up number, key
 * and dates that a simulated authorization carries. It also builds the key that keeps DPS counters
 * apart by CNPJ, environment and series.
 */
import type { NotaFiscalServico } from '../tipos'
import type { RascunhoDaNota } from './tipos'

type Origem = Pick<NotaFiscalServico, 'id' | 'faturaId' | 'empresaId' | 'clienteId' | 'numeroDps' | 'criadaEm'>

export function novaNota(rascunho: RascunhoDaNota, origem: Origem): NotaFiscalServico {
  // The draft says `razaoSocial` and the note says `nome`; the old key is dropped, not kept beside
  // the new one.
  const { razaoSocial: nome, ...tomador } = rascunho.tomador
  return {
    ...rascunho,
    ...origem,
    situacao: 'na_fila',
    simulada: rascunho.provedor === 'simulado',
    tomador: { ...tomador, nome },
    descricao: rascunho.servico.descricao,
    municipioPrestacaoIbge: rascunho.servico.municipioPrestacaoIbge,
  }
}

/** Tem a forma de uma chave verdadeira, mas não existe na Sefin. */
export const chaveSimulada = (
  { municipioIbge, cnpj }: { municipioIbge: string; cnpj: string },
  numero: number,
): string => `${municipioIbge}22${cnpj}${String(numero).padStart(13, '0')}${'0'.repeat(14)}`

/**
 * The DPS number doubles as the note number, and `em` fills both dates.
 */
export const autorizacaoSimulada = ({ prestador, numeroDps }: NotaFiscalServico, em: string) => ({
  numeroNfse: String(numeroDps),
  chaveAcesso: chaveSimulada(prestador, numeroDps),
  dhEmi: em,
  autorizadaEm: em,
})

/** Pelo CNPJ, como a Sefin conta. As simuladas não gastam número de verdade. */
export const contadorDaDps = ({ prestador, ambiente, provedor, serie }: Omit<RascunhoDaNota, 'tomador'>): string =>
  `${prestador.cnpj}_${provedor === 'simulado' ? provedor : ambiente}_${serie}`
