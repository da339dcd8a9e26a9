/*
 * Holds the recipes for the example records that the server writes itself: one entry per
 * collection, with the owners a record must cite and a list of builders. A request picks a builder
 * by its position, and the builder receives the moment of writing, so the dates come out relative
 * to that day. The collection names, their type and the guard at the end derive from the one
 * table, so a new entry reaches the request validation without another edit.
 */
import { Instante } from '@nuvem/comum/valores'
import type { Chamado } from '@/campo/chamados/chamado'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Fatura } from '@/faturamento/tipos'
import type { Ponto } from '@/ponto/tipos'
import type { CampoDoDono } from './ehDeExemplo'

interface RegistrosDeUmaColecao {
  /** De que outros exemplos cada um fala. */
  donos: readonly CampoDoDono[]
  /**
   * The position in this list is what a request sends as `qual`, so reordering it changes which
   * example a caller gets.
   */
  registros: readonly ((agora: Date) => object)[]
}

/**
 * Amounts are in cents: 8_500_000 is R$ 85.000,00. `venceuHa` counts days back from today, so 0
 * falls due today and 1 fell due yesterday.
 */
const fatura =
  (valorCentavos: number, venceuHa: number) =>
  (agora: Date): Partial<Fatura> => ({
    competencia: diaNoFuso(agora).slice(0, 7),
    status: 'Prevista',
    descricao: 'Demonstração — prestação de serviços',
    valorCentavos,
    dataVencimento: somarDias(diaNoFuso(agora), -venceuHa),
  })

const despesa =
  (categoria: string, descricao: string, valorCentavos: number) =>
  (agora: Date): Partial<Despesa> => ({
    status: 'Pendente',
    dataCompetencia: diaNoFuso(agora),
    categoria,
    descricao,
    valorCentavos,
  })

// Sem o tipo, a batida não apareceria em tela nenhuma.
const batida = (agora: Date): Partial<Ponto> => ({
  tipo: 'Entrada',
  geolocalizacao: 'GPS Validado',
  data: agora.toISOString(),
  dataRegisto: Instante.deData(agora),
})

const auditoria = (nota: number) => (agora: Date) => ({ nota, data: agora.toISOString() })
const material = (nome: string, quantidade: number) => () => ({ nome, quantidade, status: 'Ativo' })

const CHAMADO: Partial<Chamado> = {
  titulo: 'Portão emperrado',
  descricao: 'O portão da frente não está fechando automaticamente.',
  status: 'Aberto',
}

/** Os exemplos das coleções em que uma página não grava o que quer: é o servidor que os escreve, e só estes. */
export const REGISTROS_DO_SERVIDOR = {
  faturas: { donos: ['clienteId'], registros: [fatura(8_500_000, 0), fatura(6_200_000, 1)] },
  despesas: {
    donos: ['postoId'],
    registros: [
      despesa('Insumos/Materiais', 'Materiais de limpeza', 1_250_000),
      despesa('Manutenção', 'Câmeras', 340_000),
    ],
  },
  pontos: { donos: ['funcionarioId', 'postoId'], registros: [batida] },
  auditorias: { donos: ['postoId', 'clienteId'], registros: [auditoria(95), auditoria(65)] },
  chamados: { donos: ['postoId', 'clienteId'], registros: [() => CHAMADO] },
  avisos: {
    donos: [],
    registros: [() => ({ titulo: 'Reunião geral', mensagem: 'Alinhamento operacional nesta sexta às 9h.' })],
  },
  estoque: {
    donos: [],
    registros: [
      material('Bota de Segurança N39', 45),
      material('Uniforme (Camisa G)', 8),
      material('Luva de Borracha', 120),
    ],
  },
} satisfies Record<string, RegistrosDeUmaColecao>

export type ColecaoDoServidor = keyof typeof REGISTROS_DO_SERVIDOR

/**
 * `Object.keys` returns plain strings and `z.enum` wants a non-empty tuple; the cast holds while
 * the table has at least one entry.
 */
export const COLECOES_DO_SERVIDOR = Object.keys(REGISTROS_DO_SERVIDOR) as [ColecaoDoServidor, ...ColecaoDoServidor[]]

/**
 * An own-key test, so inherited names such as `toString` do not pass for a collection.
 */
export const soOServidorGrava = (colecao: string): colecao is ColecaoDoServidor =>
  Object.hasOwn(REGISTROS_DO_SERVIDOR, colecao)
