import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { baseComPublicadas, type LinhaPublicada, linhasGlobaisDaBase } from '@/data/base/fonte'
import { diaNoFuso } from '@/data/calendario/fuso'
import { ehTabelaDaLei, mesesDaTabelaDaLei } from '../oQueValeParaTodos'
import { pedirRevisao } from './pedirRevisao'

/** A tabela do governo que se publica, corrige ou desfaz depois de pagos meses que a leem: cada cliente revê os seus. */
export default gatilho<LinhaPublicada>({
  colecao: '/fiscal_global_valores',
  quando: ({ antes, depois }) => ehTabelaDaLei((depois ?? antes)?.chave),
  async executar({ id, antes, depois, em }, { banco }) {
    const chave = (depois ?? antes)!.chave!
    const outras = (await banco.buscar<LinhaPublicada>('fiscal_global_valores')).filter(linha => linha.id !== id)
    for (const { id: ambiente } of await banco.buscar('orgs')) {
      const baseCom = (linha: LinhaPublicada | null) =>
        baseComPublicadas(linhasGlobaisDaBase(linha ? [...outras, { ...linha, id }] : outras, ambiente))
      const meses = mesesDaTabelaDaLei(chave, baseCom(antes), baseCom(depois), diaNoFuso(em.toISOString()))
      await pedirRevisao(banco, ambiente, meses, { em })
    }
  },
})
