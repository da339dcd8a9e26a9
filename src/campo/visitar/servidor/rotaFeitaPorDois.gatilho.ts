import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { lerRotaDeVisita } from '../leitura'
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
      const rota = await t.ler(`${raiz}/rotas_visitas/${execucao.rotaId}`)
      if (rota && comAsParadasNovas(execucao, lerRotaDeVisita(rota)) !== execucao) return
      const finalizadaEm = execucao.visitas
        .map(({ saidaEm }) => saidaEm!)
        .sort()
        .at(-1)!
      t.atualizar(caminho, { status: 'concluida', finalizadaEm })
    }),
})
