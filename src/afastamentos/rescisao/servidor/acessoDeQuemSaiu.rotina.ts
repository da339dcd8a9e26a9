import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { papelNoEscritorio } from '@/cadastro/saida/papeisNoEscritorio'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { diaNoFuso } from '@/data/calendario/fuso'
import { anotarDaRotina } from '@/data/servidor/trilha'
import { soDigitos } from '@/data/texto/basico'
import { usuarioAtivo } from '@/sessao/permissoes/perfil'
import { atoresDoAmbiente } from '@/sessao/servidor/quemAlcanca'
import type { PerfilDeUsuario } from '@/sessao/tipos'

/**
 * Quem saiu da empresa deixa de entrar no aplicativo, por qualquer caminho que a saída tenha sido feita. Depois das oito,
 * como a saída da escala: quem fez o último plantão à noite ainda bate a saída de manhã.
 */
export default rotinaPorAmbiente({
  quando: '30 8 * * *',
  async executar({ ambiente, marcada }, meios) {
    const { banco } = meios
    // A manhã que o servidor perdeu faz-se de madrugada, com alguém ainda no último plantão.
    const dia = diaNoFuso(marcada)
    const raiz = `orgs/${ambiente}`
    const doAplicativo = (await atoresDoAmbiente(meios, ambiente)).filter(
      quem => quem.perfil?.funcionarioId && !papelNoEscritorio(quem),
    )
    if (!doAplicativo.length) return
    const fichas = await banco.buscar<Funcionario>(`${raiz}/funcionarios`)
    const cpfsNoQuadro = new Set(fichas.filter(ficha => estaAtivaEm(ficha, dia)).map(({ cpf }) => soDigitos(cpf)))
    cpfsNoQuadro.delete('')
    // Quem tem outra ficha aberta mudou de contrato, e continua a trabalhar aqui.
    const saiu = (ficha?: Funcionario | null) =>
      !!ficha && !estaAtivaEm(ficha, dia) && !cpfsNoQuadro.has(soDigitos(ficha.cpf))
    const sairam = new Set(fichas.filter(saiu).map(({ id }) => id))

    for (const { uid, perfil } of doAplicativo) {
      const fichaId = perfil!.funcionarioId!
      if (!sairam.has(fichaId)) continue
      const caminho = `${raiz}/usuarios/${uid}`
      await banco.transacao(async t => {
        const conta = await t.ler<PerfilDeUsuario>(caminho)
        const mudou = conta?.funcionarioId !== fichaId || conta.role !== perfil!.role
        if (mudou || !usuarioAtivo(conta) || !saiu(await t.ler<Funcionario>(`${raiz}/funcionarios/${fichaId}`))) return
        t.atualizar(caminho, { ativo: false, bloqueadoNaSaida: Date.now() })
        anotarDaRotina(t, ambiente, 'alteracao', 'usuarios', uid, conta, { ...conta, ativo: false })
      })
    }
  },
})
