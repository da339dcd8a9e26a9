/*
 * Builds an invented proposal for previews: the document data in d, and in r the price worked out
 * for it by precificarPostos. The posts, salaries and radios are fixed; the day received is the
 * one thing that varies, and it reaches both halves. A test in textos.test.ts expects the price to
 * be complete, with no pending items, on several days, so a change to these inputs has to keep
 * that true.
 */
import type { Dia } from '@/data/calendario/dias'
import type { ItemDeEstrutura } from '@/faturamento/tipos'
import { PRECIFICACAO_PADRAO } from '../precos/parametros'
import { precificarPostos } from '../precos/precificacaoAutomatica'
import type { ItemDaProposta, ResultadoDoPreco } from '../precos/tipos'
import type { DadosDoDocumento } from '../propostas/tipos'

/**
 * Shared by the contract term in the document, the term given to the pricing and the months over
 * which the radios are amortized, so the three cannot drift apart.
 */
const PRAZO = 12

/**
 * One post runs from 07:00 to 07:00, a full 24 hours, and the other for 12, so the example shows
 * both cases. Their cargo names are spelled as in CARGOS.
 */
const POSTOS: readonly ItemDaProposta[] = [
  {
    cargo: 'Vigilante',
    quantidade: 1,
    jornada: '12x36',
    horaInicio: '07:00',
    horaFim: '07:00',
    turno: '24 horas',
  },
  {
    cargo: 'Porteiro',
    quantidade: 1,
    jornada: '12x36',
    horaInicio: '07:00',
    horaFim: '19:00',
    turno: '07:00 às 19:00',
  },
]

/**
 * Amounts are whole centavos: 210_000 is R$ 2.100,00.
 */
const CARGOS = [
  { nome: 'Vigilante', salarioBaseCentavos: 210_000 },
  { nome: 'Porteiro', salarioBaseCentavos: 178_000 },
]

const RADIOS: ItemDeEstrutura = {
  nome: 'Rádio comunicador',
  quantidade: 3,
  modo: 'comprar',
  aquisicaoUnitariaCentavos: 90_000,
  amortizarMeses: PRAZO,
}

/** Um cliente e um preço inventados, para se ver como os textos e os slides saem numa proposta. */
export function propostaDeExemplo(hoje: Dia): { d: DadosDoDocumento; r: ResultadoDoPreco } {
  // The same hoje is the issue date and the pricing day, so document and price refer to one date.
  return {
    d: {
      numero: '2026/0001',
      clienteNome: 'Condomínio Residencial Vista do Parque',
      local: 'Rio de Janeiro',
      validadeDias: 60,
      prazoContratoMeses: PRAZO,
      emitidaEm: hoje,
      abertura: 'Depois da visita de terça, ajustamos a portaria principal para 24 horas, como vocês pediram.',
      supervisor: { nome: 'Marcos Teixeira', telefone: '(21) 99999-0000' },
      convencao: {
        nome: 'CCT Vigilantes RJ 2026',
        sindicato: 'Sindicato dos Vigilantes do Rio de Janeiro',
        dataBase: '1º de março',
      },
      assinante: { nome: 'Helena Prado', cargo: 'Diretora comercial' },
      observacao: 'Exemplo de observação escrita pelo vendedor.',
    },
    r: precificarPostos(
      POSTOS,
      CARGOS,
      { ...PRECIFICACAO_PADRAO, diaDaProposta: hoje },
      {
        estrutura: [RADIOS],
        prazoContratoMeses: PRAZO,
      },
    ),
  }
}
