import type { Transacao } from '@nuvem/servidor/banco'
import { type Meios, rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { porNaTela } from '@/comunicacao/telefone/servidor/porNaTela'
import { agoraEmISO, diaNoFuso, paraISO } from '@/data/calendario/fuso'
import type { RondaSemTrilha } from '../../acompanhar/rondaSemTrilha'
import { ehPontoBase } from '../../programar/rondaProgramacao'
import type { ExecucaoRonda, Ronda } from '../../tipos'
import { alertaDaBase, alertaDoPontoVazio, vazioDesde } from '../alertaDaBase'
import { bemAntesDe } from '../noitesDaRonda'

async function avisar(t: Transacao, raiz: string, textos: ReadonlyMap<string, string>): Promise<void> {
  for (const [uid, texto] of textos) await porNaTela(t, raiz, uid, { texto, de: 'Rondas', alarme: false })
}

/** Quem sai do ponto base, ou deixa de dar notícia, ouve-o no telefone, e com ele quem o supervisiona. */
async function avisarDeQuemSaiu({ banco }: Meios, raiz: string, { id, rondaId }: ExecucaoRonda): Promise<void> {
  await banco.transacao(async t => {
    const caminho = `${raiz}/rondas_execucoes/${id}`
    const ronda = await t.ler<Ronda>(`${raiz}/rondas/${rondaId}`)
    const execucao = await t.ler<ExecucaoRonda>(caminho)
    const alerta = ronda && execucao && alertaDaBase(ronda, execucao, Date.now())
    if (!alerta) return
    t.atualizar(caminho, { alertasBase: [...(execucao.alertasBase ?? []), { em: agoraEmISO(), tipo: alerta.tipo }] })
    const { avisarVigilante, supervisores = [] } = ronda.alertasBase ?? {}
    const textos = new Map(supervisores.map(uid => [uid, alerta.aosSupervisores]))
    if (avisarVigilante) textos.set(execucao.iniciadaPorUid, alerta.aoVigilante)
    await avisar(t, raiz, textos)
  })
}

const comQuemAvisar = (ronda: Ronda): Ronda | null =>
  ehPontoBase(ronda) && ronda.status !== 'Inativo' && ronda.alertasBase?.ativo && ronda.alertasBase.supervisores?.length
    ? ronda
    : null

/** Onde ninguém veio não há ronda aberta que o diga. */
async function avisarDoPontoVazio({ banco }: Meios, raiz: string, ronda: Ronda): Promise<void> {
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
    t.gravar(caminho, { em: agoraEmISO() })
    await avisar(t, raiz, new Map(ronda.alertasBase?.supervisores.map(uid => [uid, texto])))
  })
}

export default rotinaPorAmbiente({
  quando: '* * * * *',
  async executar({ ambiente }, meios) {
    const { banco } = meios
    const raiz = `orgs/${ambiente}`
    const abertas = await banco.buscar<ExecucaoRonda>(`${raiz}/rondas_execucoes`, {
      filtros: [['status', '==', 'em_andamento']],
    })
    for (const execucao of abertas)
      if (execucao.regra?.tipo === 'permanencia') await avisarDeQuemSaiu(meios, raiz, execucao)
    const comGente = new Set(abertas.map(({ rondaId }) => rondaId))
    for (const ronda of (await banco.naMemoria(`${raiz}/rondas`, comQuemAvisar)).values())
      if (!comGente.has(ronda.id)) await avisarDoPontoVazio(meios, raiz, ronda)
  },
})
