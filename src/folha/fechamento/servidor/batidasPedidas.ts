import type { Colecoes } from '@nuvem/comum/colecoes'
import type { Banco } from '@nuvem/servidor/banco'
import { type Dia, mesAnterior, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { ContextoDaFolha } from '../../calculo/contexto'
import type { PessoaDaPrevia } from '../../calculo/pessoaDaPrevia'
import type { RessalvaDaFolha } from '../../folhaFechada'
import { primeirosNomes } from '../travasDoFechamento'

/** Se a batida que se pede para este dia ainda muda o que a folha paga. */
function aindaPaga({ competencia, ponto }: ContextoDaFolha, { func: { id }, apuracao }: PessoaDaPrevia) {
  const incompletos = new Set([...apuracao.diasDeFalta, ...apuracao.diasComBatidaFaltando])
  const ajustados = (ponto.ajustes.get(id) ?? []).map(({ data }) => data)
  const lancados = new Set([...apuracao.diasAbonados, ...ajustados])
  const batidos = new Set(ponto.pontos.get(id)?.flatMap(um => (um.desconsiderada ? [] : diaNoFuso(um.data))))
  // Na folga, a dobra que o relógio não viu não é falta: só não se paga.
  const dobraCalada = (dia: Dia) =>
    apuracao.apuravel && dia.startsWith(competencia) && !lancados.has(dia) && !batidos.has(dia)
  return (dia: Dia): boolean =>
    incompletos.has(dia) ||
    // Quem sai de manhã pede a saída no dia em que saiu, e o turno é o da véspera.
    apuracao.diasComBatidaFaltando.includes(somarDias(dia, -1)) ||
    dobraCalada(dia)
}

type DiasDeCadaPessoa = ReadonlyMap<string, ReadonlySet<Dia>>

export interface BatidasPedidas {
  porResponder: DiasDeCadaPessoa
  respondidas: DiasDeCadaPessoa
}

type Pedido = Colecoes['portal_pedidos']

const diasDeCadaPessoa = (pedidos: readonly Pedido[]): DiasDeCadaPessoa =>
  new Map(
    [...agruparPor(pedidos, ({ funcionarioId }) => funcionarioId)].map(([id, dela]) => [
      id,
      new Set(dela.flatMap(({ dados }) => dados.dia ?? [])),
    ]),
  )

export async function lerBatidasPedidas(
  banco: Banco,
  ambiente: string,
  { competencia }: Pick<ContextoDaFolha, 'competencia'>,
): Promise<BatidasPedidas> {
  const pedidos = await banco.buscar<Pedido>(`orgs/${ambiente}/portal_pedidos`, {
    filtros: [
      ['tipo', '==', 'ponto_esquecido'],
      // O fechamento antecipado do mês anterior deixa os últimos dias dele para este.
      ['dados.dia', '>=', `${mesAnterior(competencia)}-01`],
      // Quem sai na manhã do dia 1º pede a saída nesse dia.
      ['dados.dia', '<=', `${proximaCompetencia(competencia)}-01`],
    ],
  })
  return {
    // O devolvido já teve resposta: espera pela pessoa.
    porResponder: diasDeCadaPessoa(pedidos.filter(um => um.aberto && um.estado !== 'devolvido')),
    respondidas: diasDeCadaPessoa(pedidos.filter(um => um.estado === 'resolvido')),
  }
}

export const pediuABatida = ({ porResponder, respondidas }: BatidasPedidas, funcionarioId: string, dia: Dia): boolean =>
  [porResponder, respondidas].some(dias => dias.get(funcionarioId)?.has(dia))

/**
 * A batida que faltou, pedida pelo portal, é a que se digitaria: por responder, a folha descontaria o dia a quem o disse a tempo. E
 * quem ouviu "lançamos a batida" não volta a pedi-la, ainda que ninguém a tenha lançado.
 */
export function ressalvasDasBatidasPedidas(
  contexto: ContextoDaFolha,
  pessoas: readonly PessoaDaPrevia[],
  { porResponder, respondidas }: BatidasPedidas,
): RessalvaDaFolha[] {
  const ressalva = (chave: string, pedidas: DiasDeCadaPessoa, texto: (casos: string) => string): RessalvaDaFolha[] => {
    const casos = pessoas.flatMap(pessoa => {
      const { id, nome } = pessoa.func
      const ditos = pedidas.get(id)
      if (!ditos?.size) return []
      const dias = [...ditos].filter(aindaPaga(contexto, pessoa)).sort()
      return dias.length ? `${nome} (${dias.map(diaEMes).join(', ')})` : []
    })
    return casos.length
      ? [{ chave: `${chave}:${casos.length}`, texto: texto(primeirosNomes(casos)), quantos: casos.length }]
      : []
  }
  return [
    ...ressalva(
      'batida-pedida',
      porResponder,
      casos =>
        `Com um pedido de batida por responder, num dia com falta ou com batida faltando: ${casos}. Responda em “Pedidos do portal” antes de fechar.`,
    ),
    ...ressalva(
      'batida-respondida',
      respondidas,
      casos =>
        `Com um pedido de batida já respondido, e o dia ainda com falta ou com batida faltando: ${casos}. Se a resposta foi que se lançou, lance-a antes de fechar.`,
    ),
  ]
}
