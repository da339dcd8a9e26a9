import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { palavras } from '@/data/texto/basico'
import type { Funcionario } from '../tipos'
import { caminhoDaFicha } from './fichas'

const cidadeDe = ({ cidade, uf }: Funcionario): string => palavras(`${cidade ?? ''} ${uf ?? ''}`).join(' ')
const codigoDe = ({ esocial }: Funcionario): string => esocial?.codMunicEndereco ?? ''

/** O governo recebe o código do município, e não a cidade: o da casa antiga iria com a rua da nova. */
export default gatilho<Funcionario>({
  colecao: 'funcionarios',
  quando: ({ antes, depois }) =>
    !!antes?.cidade &&
    !!depois &&
    !!codigoDe(depois) &&
    cidadeDe(antes) !== cidadeDe(depois) &&
    codigoDe(antes) === codigoDe(depois),
  async executar({ ambiente, id, depois }, { banco }) {
    const { municipios } = await import('@/data/tabelas/oficiais')
    const codigo = municipios.find(({ texto }) => palavras(texto).join(' ') === cidadeDe(depois!))?.codigo
    await banco.transacao(async t => {
      const caminho = caminhoDaFicha(ambiente, id)
      const ficha = await t.ler<Funcionario>(caminho)
      if (!ficha || cidadeDe(ficha) !== cidadeDe(depois!) || codigoDe(ficha) !== codigoDe(depois!)) return
      if (codigo !== codigoDe(ficha)) t.atualizar(caminho, { 'esocial.codMunicEndereco': codigo ?? '' })
    })
  },
})
