import { CAMPO_ID } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import { hoje } from '@/data/calendario/fuso'
import { lerRotaDeVisita } from '../leitura'
import { semPostosFechados } from '../rotasDoDia'
import { comAsParadasNovas, fechaSozinha } from '../seguirPosicao'
import type { ExecucaoVisita } from '../tipos'
import { faltaOPainelFinal } from '../visitaFrota'

/** Quem foi de carro ainda tem de mostrar o painel, ou o telefone diz que o carro já voltou. */
export const acabou = (execucao: ExecucaoVisita): boolean => fechaSozinha(execucao, faltaOPainelFinal(execucao, null))

/** Na última saída, se já não falta posto nenhum da rota. */
export const fecharSeAcabou = (banco: Banco, raiz: string, id: string): Promise<void> =>
  banco.transacao(async t => {
    const caminho = `${raiz}/visitas_execucoes/${id}` as const
    const execucao = await t.ler(caminho)
    if (!execucao || !acabou(execucao)) return
    const guardada = await t.ler(`${raiz}/rotas_visitas/${execucao.rotaId}`)
    if (guardada) {
      const rota = lerRotaDeVisita(guardada)
      const postos = await t.buscar(`${raiz}/postos`, { filtros: [[CAMPO_ID, 'in', rota.postosIds]] })
      const [comoSeFaz] = semPostosFechados([{ rota, execucao }], postos, hoje())
      if (comAsParadasNovas(execucao, comoSeFaz!.rota) !== execucao) return
    }
    const finalizadaEm = execucao.visitas
      .map(({ saidaEm }) => saidaEm!)
      .sort()
      .at(-1)!
    t.atualizar(caminho, { status: 'concluida', finalizadaEm })
  })
