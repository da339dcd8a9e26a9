import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { agoraEmISO } from '@/data/calendario/fuso'
import type { AvisoDaEquipe } from '@/portal/avisos/AlarmeDaCentral'
import type { ExecucaoRonda, Ronda } from '../../tipos'
import { alertaDaBase } from '../alertaDaBase'

/** Quem sai do ponto base, ou deixa de dar notícia, ouve-o no telefone, e com ele quem o supervisiona. */
export default rotinaPorAmbiente({
  quando: '* * * * *',
  async executar({ ambiente }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const abertas = await banco.buscar<ExecucaoRonda>(`${raiz}/rondas_execucoes`, {
      filtros: [['status', '==', 'em_andamento']],
    })
    for (const { id, rondaId, regra } of abertas) {
      if (regra?.tipo !== 'permanencia') continue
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
        for (const [uid, texto] of textos) {
          const aviso = `${raiz}/equipe_avisos/${uid}`
          // Um alarme da central que ainda toca vale mais do que este aviso.
          const anterior = await t.ler<AvisoDaEquipe>(aviso)
          if (anterior?.alarme && !anterior.lidoEm) continue
          t.gravar(aviso, { texto, de: 'Rondas', criadoEm: em, lidoEm: null, alarme: false })
        }
      })
    }
  },
})
