/*
 * Runs every minute per environment and tells phones when a base point is left or stands empty.
 * Open executions are examined first; rondas with none open then go through the empty-point check.
 * Both paths decide inside a transaction and store the time of the alert there, which is what
 * keeps the next run from repeating it straight away.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import type { Transacao } from '@nuvem/servidor/banco'
import { type Meios, rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { porNaTela } from '@/comunicacao/telefone/servidor/porNaTela'
import { agoraEmISO, diaNoFuso, hoje, paraISO } from '@/data/calendario/fuso'
import { estaoTodasFora } from '@/escalas/conferir/servidor/quemNaoTrabalha'
import { temPapel } from '@/sessao/permissoes/ator'
import { CAMPO } from '@/sessao/permissoes/conjuntos'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { atoresDoAmbiente, quemAindaOuve } from '@/sessao/servidor/quemAlcanca'
import { ehPontoBase } from '../../programar/rondaProgramacao'
import type { ExecucaoRonda, Ronda } from '../../tipos'
import { alertaDaBase, alertaDoPontoVazio, vazioDesde } from '../alertaDaBase'
import { bemAntesDe } from '../noitesDaRonda'

const EM_CURSO: Filtro[] = [['status', '==', 'em_andamento']]

/** Quem supervisiona a ronda; a operação, se já nenhum deles cuida do posto, e também ela, se hoje estão todos fora. */
async function quemSupervisiona(meios: Meios, ambiente: string, { id, ...dados }: Ronda): Promise<readonly string[]> {
  // With no supervisors chosen nobody is returned, not even the operation, which only stands in
  // for people who were chosen.
  const escolhidos = dados.alertasBase?.supervisores ?? []
  if (!escolhidos.length) return []
  const pessoas = await atoresDoAmbiente(meios, ambiente)
  // Reach is worked out anew on each call, so a chosen supervisor moved to other posts drops out
  // here.
  const cuidam = pessoas.filter(quem => estaAoAlcance('rondas', quem, { id, dados }))
  const operacao = cuidam.filter(quem => temPapel(quem, ...CAMPO)).map(({ uid }) => uid)
  const osQueFicaram = cuidam.filter(({ uid }) => escolhidos.includes(uid))
  const ouvem = quemAindaOuve(escolhidos, uid => osQueFicaram.some(quem => quem.uid === uid), operacao)
  const ninguemTrabalha = await estaoTodasFora(meios.banco, `orgs/${ambiente}`, osQueFicaram, hoje())
  // The two lists may share a uid; callers key their texts by uid, so each person still gets one
  // message.
  return ninguemTrabalha ? [...ouvem, ...operacao] : ouvem
}

async function avisar(t: Transacao, raiz: string, textos: ReadonlyMap<string, string>): Promise<void> {
  for (const [uid, texto] of textos) await porNaTela(t, raiz, uid, { texto, de: 'Rondas', alarme: false })
}

/** Quem sai do ponto base, ou deixa de dar notícia, ouve-o no telefone, e com ele quem o supervisiona. */
async function avisarDeQuemSaiu(meios: Meios, ambiente: string, { id, rondaId }: ExecucaoRonda): Promise<void> {
  const raiz = `orgs/${ambiente}`
  await meios.banco.transacao(async t => {
    const caminho = `${raiz}/rondas_execucoes/${id}` as const
    // The execution passed in comes from an earlier search, so only its ids are used; ronda and
    // execution are read again here, and if either is gone there is no alert.
    const ronda = await t.ler(`${raiz}/rondas/${rondaId}`)
    const execucao = await t.ler<ExecucaoRonda>(caminho)
    const alerta = ronda && execucao && alertaDaBase(ronda, execucao, Date.now())
    if (!alerta) return
    t.atualizar(caminho, { alertasBase: [...(execucao.alertasBase ?? []), { em: agoraEmISO(), tipo: alerta.tipo }] })
    const supervisores = await quemSupervisiona(meios, ambiente, ronda)
    const textos = new Map(supervisores.map(uid => [uid, alerta.aosSupervisores]))
    // Set after the supervisors, so a guard who also supervises this ronda gets the text addressed
    // to the guard.
    if (ronda.alertasBase?.avisarVigilante) textos.set(execucao.iniciadaPorUid, alerta.aoVigilante)
    await avisar(t, raiz, textos)
  })
}

const comQuemAvisar = (ronda: Ronda): Ronda | null =>
  ehPontoBase(ronda) && ronda.status !== 'Inativo' && ronda.alertasBase?.ativo && ronda.alertasBase.supervisores?.length
    ? ronda
    : null

/** Onde ninguém veio não há ronda aberta que o diga. */
async function avisarDoPontoVazio(meios: Meios, ambiente: string, ronda: Ronda): Promise<void> {
  const { banco } = meios
  const raiz = `orgs/${ambiente}`
  const agora = Date.now()
  // Passing no finished executions gives the earliest moment the point could have been empty; null
  // stops here, before any search.
  const abriu = vazioDesde(ronda, [], agora)
  if (abriu === null) return
  // Someone may have come and left since the opening: for a 22:00 start and a departure at 22:20,
  // the point is empty since 22:20. The date bound reaches back so that an execution begun on an
  // earlier day still counts.
  const acabadas = await banco.buscar(`${raiz}/rondas_sem_trilha`, {
    filtros: [
      ['rondaId', '==', ronda.id],
      ['data', '>=', bemAntesDe(diaNoFuso(agora)).de],
      ['finalizadaEm', '>', paraISO(abriu)],
    ],
  })
  // Todos os telefones leem as rondas: o que já se disse fica à parte.
  const caminho = `${raiz}/rondas_pontos_vazios/${ronda.id}` as const
  await banco.transacao(async t => {
    const dito = await t.ler<{ em: string }>(caminho)
    // With a tolerance of 10 and a repeat of 30 minutes, a 22:00 opening is first reported at
    // 22:11, stays quiet at 22:30 and is reported again at 22:41.
    const texto = alertaDoPontoVazio(ronda, acabadas, dito?.em, agora)
    if (!texto) return
    t.gravar(caminho, { em: agoraEmISO() })
    const supervisores = await quemSupervisiona(meios, ambiente, ronda)
    await avisar(t, raiz, new Map(supervisores.map(uid => [uid, texto])))
  })
}

export default rotinaPorAmbiente({
  quando: '* * * * *',
  // The second source matters because an empty point has no open execution to show for itself.
  ondeHaTrabalho: () => [
    { colecao: 'rondas_execucoes', filtros: EM_CURSO },
    { colecao: 'rondas', filtros: [['tipo', '==', 'permanencia']] },
  ],
  async executar({ ambiente }, meios) {
    const { banco } = meios
    const raiz = `orgs/${ambiente}`
    const abertas = await banco.buscar(`${raiz}/rondas_execucoes`, { filtros: EM_CURSO })
    for (const execucao of abertas)
      if (execucao.regra?.tipo === 'permanencia') await avisarDeQuemSaiu(meios, ambiente, execucao)
    // Built from all open executions, whatever their rule type, so a ronda with anyone on it is
    // not reported as empty.
    const comGente = new Set(abertas.map(({ rondaId }) => rondaId))
    for (const ronda of (await banco.naMemoria(`${raiz}/rondas`, comQuemAvisar)).values())
      if (!comGente.has(ronda.id)) await avisarDoPontoVazio(meios, ambiente, ronda)
  },
})
