import type { Banco } from '@nuvem/servidor/banco'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { Colecoes } from '@/data/leituras/colecoes'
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

/** Os dias de cada pessoa com um pedido de batida que ninguém respondeu. */
export type BatidasPedidas = ReadonlyMap<string, ReadonlySet<Dia>>

export async function lerBatidasPedidas(banco: Banco, ambiente: string): Promise<BatidasPedidas> {
  const abertos = await banco.buscar<Colecoes['portal_pedidos']>(`orgs/${ambiente}/portal_pedidos`, {
    filtros: [['aberto', '==', true]],
  })
  // O devolvido já teve resposta: espera pela pessoa.
  const porResponder = abertos.filter(({ tipo, estado }) => tipo === 'ponto_esquecido' && estado !== 'devolvido')
  const porPessoa = agruparPor(porResponder, ({ funcionarioId }) => funcionarioId)
  return new Map([...porPessoa].map(([id, pedidos]) => [id, new Set(pedidos.flatMap(({ dados }) => dados.dia ?? []))]))
}

/** A batida que faltou, pedida pelo portal, é a que se digitaria: por responder, a folha descontaria o dia a quem o disse a tempo. */
export function ressalvaDasBatidasPedidas(
  contexto: ContextoDaFolha,
  pessoas: readonly PessoaDaPrevia[],
  pedidas: BatidasPedidas,
): RessalvaDaFolha[] {
  const casos = pessoas.flatMap(pessoa => {
    const { id, nome } = pessoa.func
    const ditos = pedidas.get(id)
    if (!ditos?.size) return []
    const dias = [...ditos].filter(aindaPaga(contexto, pessoa)).sort()
    return dias.length ? `${nome} (${dias.map(diaEMes).join(', ')})` : []
  })
  if (!casos.length) return []
  const texto = `Com um pedido de batida por responder, num dia com falta ou com batida faltando: ${primeirosNomes(casos)}. Responda em “Pedidos do portal” antes de fechar.`
  return [{ chave: `batida-pedida:${casos.length}`, texto, quantos: casos.length }]
}
