import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { type Dia, diasEntre } from '@/data/calendario/dias'
import { agoraEmISO, diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { atoresDoAmbiente } from '@/sessao/servidor/quemAlcanca'
import type { ExecucaoVisita } from '../tipos'
import { comNovoPedido } from '../visitaEstado'

/** Férias, um telefone perdido: até aqui, quem a começou ainda a pode acabar. */
const DIAS_PARA_A_ACABAR = 7

function porQueNaoContinua(
  { status, data, supervisorId }: ExecucaoVisita,
  hoje: Dia,
  entram: ReadonlySet<string>,
): string | null {
  if (status !== 'em_andamento' || data >= hoje) return null
  if (!entram.has(supervisorId)) return 'Quem fazia a rota já não entra no sistema.'
  return (diasEntre(data, hoje) ?? 0) > DIAS_PARA_A_ACABAR ? `A rota ficou aberta desde ${diaBr(data)}.` : null
}

/**
 * Uma rota só a fecha quem a faz: a que ele largou passa a esperar pela base. Corre depois da rotina que bloqueia quem saiu
 * da empresa.
 */
export default rotinaPorAmbiente({
  quando: '50 8 * * *',
  async executar({ ambiente, marcada }, meios) {
    const { banco } = meios
    const hoje = diaNoFuso(marcada)
    const colecao = `orgs/${ambiente}/visitas_execucoes` as const
    const abertas = await banco.buscar(colecao, { filtros: [['status', '==', 'em_andamento']] })
    if (!abertas.some(({ data }) => data < hoje)) return
    const pessoas = await atoresDoAmbiente(meios, ambiente)
    const entram = new Set(pessoas.flatMap(({ perfil }) => perfil?.funcionarioId || []))
    for (const { id } of abertas.filter(execucao => porQueNaoContinua(execucao, hoje, entram)))
      await banco.transacao(async t => {
        const execucao = await t.ler(`${colecao}/${id}`)
        const justificativa = execucao && porQueNaoContinua(execucao, hoje, entram)
        if (!justificativa) return
        const { supervisorNome, ultimaPosicao, iniciadaEm } = execucao
        const pedido = { porUid: '', porNome: supervisorNome, motivo: null, origem: 'servidor' as const }
        t.atualizar(`${colecao}/${id}`, {
          ...comNovoPedido(execucao, { ...pedido, justificativa, pedidoEm: agoraEmISO() }),
          // Os dias em que ficou esquecida não são horas de trabalho.
          finalizadaEm: ultimaPosicao?.em ?? iniciadaEm,
        })
      })
  },
})
