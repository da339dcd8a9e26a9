import { CAMPO_ID, type Filtro, iguais } from '@nuvem/comum/consulta'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { quemJaSaiu } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { turnoCobreOInstante } from '@/escalas/agenda/escalaDoDia'
import { lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import type { BiometriaFacial } from '@/ponto/tipos'
import type { EquipeDaRonda } from '../../tipos'
import { comOsRostos, equipeDoPosto } from '../equipeDoPosto'
import { lerDeCadaUm } from './lerDeCadaUm'
import { lerQuandoNaoVem } from './quandoNaoVem'

/** O telefone sem sinal conhece os turnos de tantos dias. */
const DIAS_DE_TURNOS = 8

/** Os turnos que dizem quem faz as rondas de agora, e as dos próximos dias: o da noite vem da véspera. */
export const turnosPorPerto = (): Filtro[] => [
  ['data', '>=', somarDias(hoje(), -1)],
  ['data', '<=', somarDias(hoje(), DIAS_DE_TURNOS)],
]

async function lerRostos(t: Transacao, colecao: string, ids: readonly string[]): Promise<Map<string, number[]>> {
  const rostos = new Map<string, number[]>()
  for (const { funcionarioId, descriptor, ativo } of await lerDeCadaUm<BiometriaFacial>(
    t,
    colecao,
    'funcionarioId',
    ids,
  ))
    if (ativo && descriptor?.length && !rostos.has(funcionarioId)) rostos.set(funcionarioId, descriptor)
  return rostos
}

/** Quem pode começar uma ronda neste posto; nulo se ele não tem nenhuma. */
async function lerEquipe(t: Transacao, raiz: string, postoId: string): Promise<EquipeDaRonda['pessoas'] | null> {
  const doPosto: Filtro = ['postoId', '==', postoId]
  const todas = await t.buscar(`${raiz}/rondas`, { filtros: [doPosto] })
  const rondas = todas.filter(({ status }) => status !== 'Inativo')
  if (!rondas.length) return null
  const lotacoes = (await t.buscar(`${raiz}/escalas`, { filtros: [doPosto] })).filter(lotacaoEmVigor)
  const publicados = await t.buscar(`${raiz}/turnos`, { filtros: [doPosto, ...turnosPorPerto()] })
  const turnos = publicados.filter(({ estado }) => estado !== 'recusado')
  const todos = equipeDoPosto({ lotacoes, turnos, rondas })
  const ids = (quem: typeof todos) => quem.map(({ funcionarioId }) => funcionarioId)

  const fichas = await lerDeCadaUm<Funcionario>(t, `${raiz}/funcionarios_quadro`, CAMPO_ID, ids(todos))
  const jaSaiu = quemJaSaiu(fichas)
  // Na última noite de alguém, o dia seguinte começa com ele no posto.
  const noTurno = new Set(turnos.flatMap(turno => (turnoCobreOInstante(turno, Date.now()) ? turno.funcionarioId : [])))
  const pessoas = todos.filter(({ funcionarioId: id }) => !jaSaiu(id, noTurno.has(id) ? somarDias(hoje(), -1) : hoje()))
  const prestadores = pessoas.filter(({ prestador }) => prestador)
  // O freelancer que bate o ponto tem o rosto com os dos empregados; o que só veio a eventos, com os dos prestadores.
  const rostos = new Map([
    ...(await lerRostos(t, `${raiz}/biometria`, ids(pessoas))),
    ...(await lerRostos(t, `${raiz}/biometria_eventos`, ids(prestadores))),
  ])
  const naoVem = await lerQuandoNaoVem(t, raiz, fichas)
  return comOsRostos(pessoas, rostos).map(pessoa => {
    const fora = naoVem.get(pessoa.funcionarioId)
    return fora?.length ? { ...pessoa, fora } : pessoa
  })
}

/**
 * O telefone do posto só lê o que é dele: quem pode começar uma ronda ali, e o rosto de cada um, ficam num registro só.
 * O posto sem ronda não tem nenhum.
 */
export async function refazerEquipe(
  banco: Banco,
  ambiente: string,
  postos: readonly (string | null | undefined)[],
): Promise<void> {
  const raiz = `orgs/${ambiente}`
  for (const postoId of new Set(postos)) {
    if (!postoId) continue
    await banco.transacao(async t => {
      const caminho = `${raiz}/rondas_equipe/${postoId}` as const
      const pessoas = await lerEquipe(t, raiz, postoId)
      const antes = await t.ler(caminho)
      if (!pessoas) {
        if (antes) t.apagar(caminho)
      } else if (!iguais(pessoas, antes?.pessoas ?? null)) t.gravar(caminho, { postoId, pessoas })
    })
  }
}

/** Os postos em que esta pessoa pode começar uma ronda. */
export async function postosDaPessoa(banco: Banco, ambiente: string, funcionarioId: string): Promise<string[]> {
  const dela: Filtro = ['funcionarioId', '==', funcionarioId]
  const [lotacoes, turnos, rondas] = await Promise.all([
    banco.buscar(`orgs/${ambiente}/escalas`, { filtros: [dela] }),
    banco.buscar(`orgs/${ambiente}/turnos`, { filtros: [dela, ...turnosPorPerto()] }),
    banco.buscar(`orgs/${ambiente}/rondas`, { filtros: [['visivelA', 'array-contains', funcionarioId]] }),
  ])
  return [...new Set([...lotacoes, ...turnos, ...rondas].flatMap(({ postoId }) => postoId ?? []))]
}
