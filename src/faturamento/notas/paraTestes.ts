/*
 * Shared fixtures for note tests: a company, a client, a contract and an invoice that refer to
 * each other by id, and a builder that runs them through the real draft and note functions. Since
 * nothing in the note is written by hand, it follows changes in those functions.
 */
import type { Cliente, Empresa } from '@/cadastro/tipos'
import { lerServicosFiscais } from '../fiscal/lerServicosFiscais'
import { NITEROI } from '../fiscal/paraTestes'
import { retencoesDoContrato } from '../retencoes/calcularRetencoes'
import type { Contrato, Fatura, NotaFiscalServico } from '../tipos'
import { montarRascunhoDaNota } from './montarRascunhoDaNota'
import { novaNota } from './novaNota'

/**
 * The curly apostrophe and the long dash are outside Latin-1; `emLatin1` would turn this into `Rua
 * d'Ajuda - lado B`.
 */
const NA_RUA = {
  cep: '24020-000',
  logradouro: 'Rua d’Ajuda — lado B',
  numero: '1',
  bairro: 'Centro',
  cidade: 'Niterói',
  uf: 'RJ',
}

export const FISCAIS = {
  municipios: [{ ibge: NITEROI, nome: 'Niterói', uf: 'RJ', issPct: 5, prazoCancelamentoDias: 30 }],
}

export const EMPRESA: Empresa = {
  id: 'alfa',
  nome: 'Alfa Limpeza',
  cnpj: '11.222.333/0001-81',
  regimeTributario: 'presumido',
  fiscal: { provedor: 'nacional', ambiente: 'homologacao', municipioIbge: NITEROI, inscricaoMunicipal: '123' },
}

export const CLIENTE: Cliente = {
  id: 'beta',
  nome: 'Beta & Filhos',
  cnpj: '11.444.777/0001-61',
  enderecoFiscal: { ...NA_RUA, complemento: '' },
}

export const CONTRATO: Contrato = {
  id: 'ct-beta',
  numero: 'CT-900',
  clienteId: CLIENTE.id,
  empresaId: EMPRESA.id,
  fiscal: { servicoId: 'limpeza' },
  enderecos: [NA_RUA],
  retencoes: { inssRetido: true, inssPct: 11, pccRetido: true, pccPct: 4.65, issRetido: true, issPct: 5 },
}

/**
 * Takes cents and derives the withholdings from `CONTRATO`, so the amounts agree at whatever value
 * is asked for.
 */
export const faturaDe = (valorCentavos: number): Fatura => ({
  id: 'f-beta',
  numero: '900',
  status: 'Emitida',
  clienteId: CLIENTE.id,
  empresaId: EMPRESA.id,
  contratoId: CONTRATO.id,
  competencia: '2026-10',
  dataEmissao: '2026-11-20',
  dataVencimento: '2026-12-10',
  valorCentavos,
  retencoes: retencoesDoContrato(valorCentavos, CONTRATO, { emissao: '2026-11-20' }).gravadas!,
})

/**
 * Grouped to read as reais and cents: 1,000,000 cents, or R$ 10,000.00.
 */
export const FATURA = faturaDe(10_000_00)

/**
 * `mudanca` is applied last and replaces whole fields. The id is fixed at `a`, so two notes in one
 * test need different ones.
 */
export function notaDeTeste(mudanca: Partial<NotaFiscalServico> = {}, empresa = EMPRESA): NotaFiscalServico {
  const contexto = { fatura: FATURA, contrato: CONTRATO, cliente: CLIENTE, empresa, hoje: '2026-11-20' }
  const { rascunho } = montarRascunhoDaNota({ ...contexto, config: lerServicosFiscais(FISCAIS) })
  const [em, origem] = [
    '2026-11-20T12:00:00.000Z',
    { faturaId: FATURA.id, empresaId: empresa.id, clienteId: CLIENTE.id },
  ]
  // An `empresa` that leaves no draft makes this throw.
  const nota = novaNota(rascunho!, { id: 'a', numeroDps: 1, criadaEm: em, ...origem })
  return { ...nota, situacao: 'autorizada', autorizadaEm: em, ...mudanca }
}
