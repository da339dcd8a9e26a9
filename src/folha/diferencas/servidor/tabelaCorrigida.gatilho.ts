import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Instrumento } from '@/convencoes/instrumentos'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import { diaNoFuso } from '@/data/calendario/fuso'
import { mesesDaTabela, mudouATabela } from '../oQueValeParaTodos'
import { pedirRevisao } from './pedirRevisao'

/** A tabela que a plataforma corrige vale em todos os ambientes, também nos meses que eles já pagaram por ela. */
export default gatilho<ConvencaoDaBiblioteca>({
  colecao: '/convencoes',
  // Ninguém cita ainda uma nova.
  quando: ({ antes, depois }) => !!antes && mudouATabela(antes, depois),
  async executar({ id, antes, depois, em }, { banco }) {
    for (const { id: ambiente } of await banco.buscar('orgs')) {
      const instrumentos = await banco.buscar<Instrumento>(`orgs/${ambiente}/instrumentos`)
      const meses = mesesDaTabela(instrumentos, id, [antes, depois], diaNoFuso(em.toISOString()))
      await pedirRevisao(banco, ambiente, meses, { em })
    }
  },
})
