/*
 * Builds complete records for tests. Each function spreads the caller's partial over a full set of
 * defaults, so a test names just the fields it is about.
 */
import type { OpcaoDeLancamento } from '@/convencoes/rubricas/rubricasLancaveis'
import type { LancamentoDaPrevia } from './tipos'

/**
 * The spread comes last, so the caller wins over the defaults; a key passed explicitly as
 * undefined also replaces its default.
 */
export const lancamentoDeTeste = (dados: Partial<LancamentoDaPrevia> = {}): LancamentoDaPrevia => ({
  id: 'l1',
  competencia: '2026-03',
  empresaId: 'norte',
  funcionarioId: 'ana',
  funcionarioNome: 'Ana',
  natureza: 'premio',
  valorCentavos: 10_000,
  descricao: 'Meta do mês',
  referencia: null,
  origem: 'avulso',
  situacao: 'ativo',
  criadoEm: '2026-03-10T12:00:00.000Z',
  criadoPor: 'Rita',
  criadoPorUid: 'u',
  ...dados,
})

export const opcaoDeTeste = (dados: Partial<OpcaoDeLancamento> = {}): OpcaoDeLancamento => ({
  chave: '397',
  rotulo: '397 — Atrasos',
  natureza: 'descontoSalarial',
  comoEntra: '',
  rubrica: { codRubr: '397', ideTabRubr: 'T', nome: 'Atrasos' },
  motivosPadrao: [],
  recorrentePorPadrao: false,
  modo: 'horas',
  unidade: 'horas',
  adicionalPct: 0,
  valorPadraoCentavos: null,
  valorUnitarioCentavos: null,
  percentualPadrao: null,
  ...dados,
})
