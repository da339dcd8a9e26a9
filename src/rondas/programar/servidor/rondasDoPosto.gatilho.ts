import { ANTERIORES, SEMPRE, type ValorAnterior } from '@nuvem/comum/anteriores'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { somarDias } from '@/data/calendario/dias'
import type { Posto } from '@/escalas/tipos'
import type { Ronda } from '../../tipos'

type PostoGuardado = Posto & { [ANTERIORES]?: ValorAnterior[] }

/** De que dia em diante o posto é do cliente novo; sem um de antes, sempre foi. */
function desdeQuando({ anteriores = [] }: PostoGuardado): string {
  const deAntes = anteriores.findLast(({ campo }) => campo === 'clienteId')
  return deAntes ? somarDias(deAntes.ate, 1) : SEMPRE
}

/** As rondas vão com o posto: o cliente que o teve não recebe as noites do seguinte. */
export default gatilho<PostoGuardado>({
  colecao: 'postos',
  quando: ({ antes, depois }) => !!antes?.clienteId && !!depois && antes.clienteId !== depois.clienteId,
  executar: ({ ambiente, id, antes }, { banco }) =>
    banco.transacao(async t => {
      const raiz = `orgs/${ambiente}`
      const posto = await t.ler<PostoGuardado>(`${raiz}/postos/${id}`)
      if (!posto) return
      const rondas = await t.buscar<Ronda>(`${raiz}/rondas`, { filtros: [['postoId', '==', id]] })
      const { clienteId } = posto
      for (const ronda of rondas.filter(uma => uma.clienteId === antes!.clienteId))
        t.atualizar(`${raiz}/rondas/${ronda.id}`, { clienteId: clienteId || null, valeDesde: desdeQuando(posto) })
    }),
})
