import { comoLista, comoMapa } from '@nuvem/comum/valores'
import { gatilho, type Meios } from '@nuvem/servidor/funcoes/funcao'
import { agoraEmISO } from '@/data/calendario/fuso'
import type { ExecucaoVisita, RotaDeVisita, VisitaAoPosto } from '../../visitar/tipos'
import { visitaCompleta } from '../../visitar/visitaEstado'
import type { EnvioDoRelatorioDaVisita } from '../tipos'
import { caminhoDoEnvio, idDoEnvio, lerVisitaDaRota, mandarRelatorioDaVisita } from './envioDaVisita'

const postosCompletos = (execucao: ExecucaoVisita | null): string[] =>
  (comoLista(execucao?.visitas).map(comoMapa) as unknown as VisitaAoPosto[])
    .filter(visitaCompleta)
    .map(({ postoId }) => postoId)

function completadosAgora(antes: ExecucaoVisita | null, depois: ExecucaoVisita | null): string[] {
  const deAntes = new Set(postosCompletos(antes))
  return postosCompletos(depois).filter(postoId => !deAntes.has(postoId))
}

/** Falso quando este relatório já saiu, ou já falhou: o resto é com o botão. */
const tomarAVez = ({ banco }: Meios, ambiente: string, execucao: ExecucaoVisita, postoId: string): Promise<boolean> =>
  banco.transacao(async t => {
    const caminho = caminhoDoEnvio(`orgs/${ambiente}`, idDoEnvio(execucao.id, postoId))
    const envio = await t.ler<EnvioDoRelatorioDaVisita>(caminho)
    if (envio?.ultimo) return false
    const { id: execId, supervisorId } = execucao
    if (!envio?.auto) t.mesclar(caminho, { execId, postoId, supervisorId, auto: { reservadoEm: agoraEmISO() } })
    return true
  })

/**
 * Manda o link assim que o posto fica completo, quando a rota pede. O papel não vai junto: as fotos ainda podem estar a
 * subir do telefone, e a página do link as mostra quando chegam.
 */
export default gatilho<ExecucaoVisita>({
  colecao: 'visitas_execucoes',
  quando: ({ antes, depois }) => completadosAgora(antes, depois).length > 0,
  async executar({ ambiente, id, antes, depois, autor }, meios) {
    const raiz = `orgs/${ambiente}`
    const rota = await meios.banco.ler<RotaDeVisita>(`${raiz}/rotas_visitas/${depois!.rotaId}`)
    if (!rota?.enviarRelatorioAoConcluir) return
    for (const postoId of completadosAgora(antes, depois)) {
      const daRota = await lerVisitaDaRota(meios, raiz, id, postoId)
      if (!daRota || !(await tomarAVez(meios, ambiente, daRota.execucao, postoId))) continue
      const chave = `relatorio-da-visita:${idDoEnvio(id, postoId)}`
      // O porquê fica no registro do envio, e é lá que a central o lê.
      const porSi = { origem: 'automatico', porNome: '', chave, causadaPor: autor?.uid } as const
      await mandarRelatorioDaVisita(meios, ambiente, daRota, porSi).catch(erro =>
        meios.registro.info({ erro }, '[campo] o relatório da visita não saiu sozinho'),
      )
    }
  },
})
