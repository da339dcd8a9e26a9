/*
 * Sample company, client, contract, catalogue and invoice for tests, tied by their ids so that an
 * invoice built here finds the others. The invoice builder lays the caller's fields over a valid
 * default, so a case states only what it changes.
 */
import type { Cliente, Empresa } from '@/cadastro/tipos'
import type { Contrato, Fatura, RetencoesDaFatura } from '@/faturamento/tipos'
import { empresaPronta } from '../empregador/paraTestes'

export const EMPRESA: Empresa = {
  ...empresaPronta(),
  regimeTributario: 'presumido',
  reinf: {
    obrigadaEcd: true,
    optanteCprb: false,
    inicio: '2024-01',
    contato: { nome: 'Ana & Cia', cpf: '52998224725', telefone: '21999990000' },
  },
}
export const CLIENTE: Cliente = { id: 'porto', nome: 'Porto', cnpj: '11.444.777/0001-61' }
export const CONTRATO: Contrato = { id: 'ct', numero: 'CT-1', clienteId: 'porto', fiscal: { servicoId: 'vig' } }
export const CATALOGO = { servicos: [{ id: 'vig', nome: 'Vigilância', itemLc116: '11.02' }] }

/**
 * The net is the gross minus the amount withheld: retido(11_000) leaves 89_000 of 100_000. The 11
 * in pct is fixed and computes nothing, so a case can pass any amount or a zero base.
 */
export const retido = (valorCentavos: number, baseCentavos = 100_000, brutoCentavos = 100_000): RetencoesDaFatura => ({
  brutoCentavos,
  totalRetidoCentavos: valorCentavos,
  liquidoCentavos: brutoCentavos - valorCentavos,
  creditoInssCentavos: valorCentavos,
  itens: [{ id: 'inss', rotulo: 'INSS', pct: 11, baseCentavos, valorCentavos }],
})

export const fatura = (resto: Partial<Fatura> = {}): Fatura => ({
  id: 'f1',
  status: 'Emitida',
  empresaId: EMPRESA.id,
  clienteId: CLIENTE.id,
  contratoId: CONTRATO.id,
  dataEmissao: '2024-03-05',
  valorCentavos: 100_000,
  retencoes: retido(11_000),
  numeroNotaFiscal: '7',
  dataNotaFiscal: '2024-03-05',
  ...resto,
})
