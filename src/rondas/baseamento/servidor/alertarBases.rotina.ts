import { type Casa, rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { agoraEmISO, diaNoFuso, paraISO } from '@/data/calendario/fuso'
import type { AvisoDaEquipe } from '@/portal/avisos/AlarmeDaCentral'
import type { RondaSemTrilha } from '../../acompanhar/rondaSemTrilha'
import { ehPontoBase } from '../../programar/rondaProgramacao'
import type { ExecucaoRonda, Ronda } from '../../tipos'
import { alertaDaBase, alertaDoPontoVazio, vazioDesde } from '../alertaDaBase'
import { bemAntesDe } from '../noitesDaRonda'

type Transacao = Parameters<Parameters<Casa['banco']['transacao']>[0]>[0]

async function avisar(t: Transacao, raiz: string, textos: ReadonlyMap<string, string>, em: string): Promise<void> {
  for (const [uid, texto] of textos) {
    const aviso = `${raiz}/equipe_avisos/${uid}`
    // Um alarme da central que ainda toca vale mais do que este aviso.
    const anterior = await t.ler<AvisoDaEquipe>(aviso)
    if (anterior?.alarme && !anterior.lidoEm) continue
    t.gravar(aviso, { texto, de: 'Rondas', criadoEm: em, lidoEm: null, alarme: false })
  }
}

/** Quem sai do ponto base, ou deixa de dar notícia, ouve-o no telefone, e com ele quem o supervisiona. */
async function avisarDeQuemSaiu({ banco }: Casa, raiz: string, { id, rondaId }: ExecucaoRonda): Promise<void> {
  await banco.transacao(async t => {
    const caminho = `${raiz}/rondas_execucoes/${id}`
    const ronda = await t.ler<Ronda>(`${raiz}/rondas/${rondaId}`)
    const execucao = await t.ler<ExecucaoRonda>(caminho)
    const alerta = ronda && execucao && alertaDaBase(ronda, execucao, Date.now())
    if (!alerta) return
    const em = agoraEmISO()
    t.atualizar(caminho, { alertasBase: [...(execucao.alertasBase ?? []), { em, tipo: alerta.tipo }] })
    const { avisarVigilante, supervisores = [] } = ronda.alertasBase ?? {}
    const textos = new Map(supervisores.map(uid => [uid, alerta.aosSupervisores]))
    if (avisarVigilante) textos.set(execucao.iniciadaPorUid, alerta.aoVigilante)
    await avisar(t, raiz, textos, em)
  })
}

const comQuemAvisar = (ronda: Ronda): Ronda | null =>
  ehPontoBase(ronda) && ronda.status !== 'Inativo' && ronda.alertasBase?.ativo && ronda.alertasBase.supervisores?.length
    ? ronda
    : null

/** Onde ninguém veio não há ronda aberta que o diga. */
async function avisarDoPontoVazio({ banco }: Casa, raiz: string, ronda: Ronda): Promise<void> {
  const agora = Date.now()
  const abriu = vazioDesde(ronda, [], agora)
  if (abriu === null) return
  const acabadas = await banco.buscar<RondaSemTrilha>(`${raiz}/rondas_sem_trilha`, {
    filtros: [
      ['rondaId', '==', ronda.id],
      ['data', '>=', bemAntesDe(diaNoFuso(agora)).de],
      ['finalizadaEm', '>', paraISO(abriu)],
    ],
  })
  // Todos os telefones leem as rondas: o que já se disse fica à parte.
  const caminho = `${raiz}/rondas_pontos_vazios/${ronda.id}`
  await banco.transacao(async t => {
    const dito = await t.ler<{ em: string }>(caminho)
    const texto = alertaDoPontoVazio(ronda, acabadas, dito?.em, agora)
    if (!texto) return
    const em = agoraEmISO()
    t.gravar(caminho, { em })
    await avisar(t, raiz, new Map(ronda.alertasBase?.supervisores.map(uid => [uid, texto])), em)
  })
}

export default rotinaPorAmbiente({
  quando: '* * * * *',
  async executar({ ambiente }, casa) {
    const { banco } = casa
    const raiz = `orgs/${ambiente}`
    const abertas = await banco.buscar<ExecucaoRonda>(`${raiz}/rondas_execucoes`, {
      filtros: [['status', '==', 'em_andamento']],
    })
    for (const execucao of abertas)
      if (execucao.regra?.tipo === 'permanencia') await avisarDeQuemSaiu(casa, raiz, execucao)
    const comGente = new Set(abertas.map(({ rondaId }) => rondaId))
    for (const ronda of (await banco.naMemoria(`${raiz}/rondas`, comQuemAvisar)).values())
      if (!comGente.has(ronda.id)) await avisarDoPontoVazio(casa, raiz, ronda)
  },
})
