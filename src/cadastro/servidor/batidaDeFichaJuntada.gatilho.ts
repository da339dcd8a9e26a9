import type { Dados } from '@nuvem/comum/valores'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Ponto } from '@/ponto/tipos'
import type { Funcionario } from '../tipos'
import { soOQueMuda } from './fichas'
import { comOutraFicha } from './juntarFichas'

/**
 * O relógio que estava sem rede ainda manda batidas com a ficha que saiu numa junção: são de quem ficou. Quem importa um
 * arquivo confere as fichas ao gravar: são centenas de milhares de batidas, e uma a uma ocupariam o servidor por meia hora.
 */
export default gatilho<Ponto>({
  colecao: 'pontos',
  quando: ({ antes, depois }) => !antes && !!depois?.funcionarioId && depois.metodo !== 'importado',
  async executar({ ambiente, id, depois }, { banco }) {
    const saiu = depois!.funcionarioId
    await banco.transacao(async t => {
      const [fica] = await t.buscar<Funcionario>(`orgs/${ambiente}/funcionarios`, {
        filtros: [['juntouFichas', 'array-contains', saiu]],
        limite: 1,
      })
      const batida = fica && (await t.ler<Dados>(`orgs/${ambiente}/pontos/${id}`))
      if (batida?.funcionarioId !== saiu) return
      const { id: _, ...antes } = batida
      t.atualizar(`orgs/${ambiente}/pontos/${id}`, soOQueMuda(antes, comOutraFicha('pontos', antes, saiu, fica!.id)))
    })
  },
})
