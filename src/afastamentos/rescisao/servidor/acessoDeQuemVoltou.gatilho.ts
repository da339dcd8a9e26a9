import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { anotarDaRotina } from '@/data/servidor/trilha'
import { soDigitos } from '@/data/texto/basico'
import { formatarCpf } from '@/data/texto/documento'
import type { PerfilDeUsuario } from '@/sessao/tipos'

/**
 * Readmitida, ou com a saída desfeita, a pessoa volta a entrar, também quando volta com outra ficha; a conta que alguém
 * bloqueou continua bloqueada.
 */
export default gatilho<Funcionario>({
  colecao: 'funcionarios',
  quando: ({ antes, depois }) => !!depois && estaAtivaEm(depois) && !(antes && estaAtivaEm(antes)),
  async executar({ ambiente, id }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const cpf = soDigitos((await banco.ler<Funcionario>(`${raiz}/funcionarios/${id}`))?.cpf)
    const doCpf = cpf
      ? await banco.buscar(`${raiz}/funcionarios`, { filtros: [['cpf', 'in', [cpf, formatarCpf(cpf)]]] })
      : []
    const fichas = [...new Set([id, ...doCpf.map(ficha => ficha.id)])]
    await banco.transacao(async t => {
      const ficha = await t.ler<Funcionario>(`${raiz}/funcionarios/${id}`)
      if (!ficha || !estaAtivaEm(ficha)) return
      const contas = await t.buscar<PerfilDeUsuario>(`${raiz}/usuarios`, { filtros: [['funcionarioId', 'in', fichas]] })
      for (const conta of contas.filter(({ ativo, bloqueadoNaSaida }) => !ativo && bloqueadoNaSaida)) {
        t.atualizar(`${raiz}/usuarios/${conta.id}`, { ativo: true, bloqueadoNaSaida: false })
        anotarDaRotina(t, ambiente, 'alteracao', 'usuarios', conta.id, conta, { ...conta, ativo: true })
      }
    })
  },
})
