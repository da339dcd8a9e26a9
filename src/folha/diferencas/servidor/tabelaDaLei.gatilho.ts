import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { LinhaPublicada } from '@/data/base/fonte'
import { ehTabelaDaLei } from '../oQueValeParaTodos'
import { pedirRevisaoDaTabela } from './pedirRevisaoDaTabela'

/** A tabela do governo que se publica, corrige ou desfaz depois de pagos meses que a leem. */
export default gatilho<LinhaPublicada>({
  colecao: '/fiscal_global_valores',
  quando: ({ antes, depois }) => ehTabelaDaLei((depois ?? antes)?.chave),
  async executar({ id, antes, depois, em }, { banco }) {
    const outras = (await banco.buscar<LinhaPublicada>('fiscal_global_valores')).filter(linha => linha.id !== id)
    const com = (linha: LinhaPublicada | null) => ({ publicadas: linha ? [...outras, { ...linha, id }] : outras })
    await pedirRevisaoDaTabela(banco, [(depois ?? antes)!.chave!], { antes: com(antes), depois: com(depois), em })
  },
})
