import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { chegouTarde } from '@/data/offline/horaDoAparelho'
import type { ExecucaoRonda } from '../../tipos'

/** O telefone que passou a noite sem sinal só entrega de manhã, depois de ela se contar: conta-se outra vez. */
export default gatilho<ExecucaoRonda>({
  colecao: 'rondas_execucoes',
  quando: ({ depois }) =>
    depois?.regra?.tipo === 'permanencia' && !!depois.clienteId && chegouTarde(depois.ultimaPosicao?.em, Date.now()),
  async executar({ ambiente, depois }, { banco }) {
    const resumos = `orgs/${ambiente}/rondas_resumos` as const
    const dia = diaNoFuso(depois?.ultimaPosicao?.em)
    const contados = await banco.buscar(resumos, {
      filtros: [
        ['data', 'in', [somarDias(dia, -1), dia]],
        ['clienteId', '==', depois?.clienteId],
      ],
    })
    for (const { id, porAcabar } of contados)
      if (!porAcabar) await banco.atualizar(`${resumos}/${id}`, { porAcabar: true })
  },
})
