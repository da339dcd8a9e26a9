import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { anotarDaRotina } from '@/data/servidor/trilha'
import type { PerfilDeUsuario } from '@/sessao/tipos'

/** Readmitida, ou com a saída desfeita, a pessoa volta a entrar; a conta que alguém bloqueou continua bloqueada. */
export default gatilho<Funcionario>({
  colecao: 'funcionarios',
  quando: ({ antes, depois }) => !!antes && !!depois && !estaAtivaEm(antes) && estaAtivaEm(depois),
  async executar({ ambiente, id }, { banco }) {
    const raiz = `orgs/${ambiente}`
    await banco.transacao(async t => {
      const ficha = await t.ler<Funcionario>(`${raiz}/funcionarios/${id}`)
      if (!ficha || !estaAtivaEm(ficha)) return
      const contas = await t.buscar<PerfilDeUsuario>(`${raiz}/usuarios`, { filtros: [['funcionarioId', '==', id]] })
      for (const conta of contas.filter(({ ativo, bloqueadoNaSaida }) => !ativo && bloqueadoNaSaida)) {
        t.atualizar(`${raiz}/usuarios/${conta.id}`, { ativo: true, bloqueadoNaSaida: false })
        anotarDaRotina(t, ambiente, 'alteracao', 'usuarios', conta.id, conta, { ...conta, ativo: true })
      }
    })
  },
})
