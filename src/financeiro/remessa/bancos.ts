/*
 * Joins the table of banks with the file versions and codes each one starts from, for lookup by
 * bank code, and gives a warning for banks that have no versions of their own.
 */
import { BANCOS } from '@/data/tabelas/bancos'
import type { PadroesDoBanco } from './tipos'

export const PADROES_DA_FEBRABAN: PadroesDoBanco = {
  versaoArquivo: '103',
  versaoLote: '046',
  tipoServico: '20',
  formaLancamento: '45',
}

const PROPRIOS: Record<string, Partial<PadroesDoBanco>> = {
  '033': { versaoArquivo: '060', versaoLote: '031' },
  '341': { versaoArquivo: '080', versaoLote: '040' },
}

/**
 * The last spread wins: 033 gets versaoLote 031 but keeps tipoServico 20. A bank absent from
 * PROPRIOS spreads undefined, which adds nothing.
 */
export const BANCOS_DE_REMESSA = Object.entries(BANCOS)
  .map(([codigo, nome]) => ({ codigo, nome, ...PADROES_DA_FEBRABAN, ...PROPRIOS[codigo] }))
  .sort((a, b) => a.codigo.localeCompare(b.codigo))

export const dicaDoBanco = (codigo: string): string | undefined =>
  codigo && !(codigo in PROPRIOS)
    ? 'O arquivo segue o leiaute geral, e este banco pode recusá-lo inteiro: peça ao gerente que teste um antes de contar com ele.'
    : undefined

export const bancoDaRemessa = (codigo: string) => BANCOS_DE_REMESSA.find(banco => banco.codigo === codigo)
