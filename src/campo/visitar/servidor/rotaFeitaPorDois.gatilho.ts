import { CAMPO_ID } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { hoje } from '@/data/calendario/fuso'
import type { Posto } from '@/escalas/tipos'
import { lerRotaDeVisita } from '../leitura'
import { semPostosFechados } from '../rotasDoDia'
import { comAsParadasNovas, fechaSozinha } from '../seguirPosicao'
import type { ExecucaoVisita } from '../tipos'
import { faltaOPainelFinal } from '../visitaFrota'

/** Quem foi de carro ainda tem de mostrar o painel, ou o telefone diz que o carro já voltou. */
const acabou = (execucao: ExecucaoVisita): boolean => fechaSozinha(execucao, faltaOPainelFinal(execucao, null))

/**
 * Quem anda com dois telefones pode deixar o último posto com um que ainda não sabe de tudo o que fez no outro: nenhum a fecha, e
 * ela ficaria em andamento noite adentro.
 */
export default gatilho<ExecucaoVisita>({
  colecao: 'visitas_execucoes',
  quando: ({ depois }) => !!depois && acabou(depois),
  executar: ({ ambiente, id }, { banco }) =>
    banco.transacao(async t => {
      const raiz = `orgs/${ambiente}`
      const caminho = `${raiz}/visitas_execucoes/${id}`
      const execucao = await t.ler<ExecucaoVisita>(caminho)
      if (!execucao || !acabou(execucao)) return
      const guardada = await t.ler(`${raiz}/rotas_visitas/${execucao.rotaId}`)
      if (guardada) {
        const rota = lerRotaDeVisita(guardada)
        const postos = await t.buscar<Posto>(`${raiz}/postos`, { filtros: [[CAMPO_ID, 'in', rota.postosIds]] })
        const [comoSeFaz] = semPostosFechados([{ rota, execucao }], postos, hoje())
        if (comAsParadasNovas(execucao, comoSeFaz!.rota) !== execucao) return
      }
      const finalizadaEm = execucao.visitas
        .map(({ saidaEm }) => saidaEm!)
        .sort()
        .at(-1)!
      t.atualizar(caminho, { status: 'concluida', finalizadaEm })
    }),
})
