import type { Filtro } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { hoje } from '@/data/calendario/fuso'
import type { Funcionario } from '../tipos'
import { caminhoDaFicha } from './fichas'
import { passarONome } from './passarONome'

/**
 * Quem casa, se divorcia ou corrige o registro civil não pode ler o nome de antes no relógio, à frente dos colegas. As batidas, os
 * meses fechados e os papéis assinados ficam com o do seu dia.
 */
export default gatilho<Funcionario>({
  colecao: 'funcionarios',
  quando: ({ antes, depois }) => !!antes && !!depois?.nome && antes.nome !== depois.nome,
  async executar({ ambiente, id, antes }, { banco }) {
    const nome = (await banco.ler<Funcionario>(caminhoDaFicha(ambiente, id)))?.nome
    if (!nome) return
    const raiz = `orgs/${ambiente}`
    const dela: Filtro = ['funcionarioId', '==', id]
    const porVir: Filtro = ['data', '>=', hoje()]
    // O turno é o mesmo: ninguém tem uma mudança a saber.
    const calado = banco.semGatilhos()
    await passarONome(calado, `${raiz}/biometria`, { nome }, dela)
    await passarONome(calado, `${raiz}/turnos`, { funcionarioNome: nome }, dela, porVir)
    const deQuemACobre: Filtro[] = [['origem', '==', 'avulso'], porVir, ['cobre.funcionarioId', '==', id]]
    await passarONome(calado, `${raiz}/turnos`, { 'cobre.nome': nome }, ...deQuemACobre)
    // Há quem assine com outro, que escolheu.
    await passarONome(calado, `${raiz}/usuarios`, { nome }, dela, ['nome', '==', antes!.nome])
    // Da lotação, o nome segue para o telefone das rondas.
    await passarONome(banco, `${raiz}/escalas`, { funcionarioNome: nome }, dela)
  },
})
