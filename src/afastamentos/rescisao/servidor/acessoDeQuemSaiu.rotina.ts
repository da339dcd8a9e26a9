import { type Meios, rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { fraseDeQuemAindaEntra, papelNoEscritorio } from '@/cadastro/saida/papeisNoEscritorio'
import { dataDaSaida, estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { enviarAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import { diaNoFuso } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { anotarDaRotina } from '@/data/servidor/trilha'
import { primeiroNome, soDigitos } from '@/data/texto/basico'
import { type Ator, temPapel } from '@/sessao/permissoes/ator'
import { usuarioAtivo } from '@/sessao/permissoes/perfil'
import { atoresDoAmbiente, quemAlcanca } from '@/sessao/servidor/quemAlcanca'
import type { PerfilDeUsuario } from '@/sessao/tipos'

/** A conta do escritório não se bloqueia sozinha: pode ser a do único administrador. */
async function avisarDeQuemAindaEntra(meios: Meios, ambiente: string, conta: Ator, ficha: Funcionario): Promise<void> {
  const frase = fraseDeQuemAindaEntra(primeiroNome(ficha.nome), [papelNoEscritorio(conta)!])
  const administradores = await quemAlcanca(
    meios,
    ambiente,
    'funcionarios',
    ficha,
    quem => temPapel(quem, 'Admin') && quem.perfil?.funcionarioId !== ficha.id,
  )
  await enviarAviso(meios, {
    ambiente,
    aviso: 'pessoas.ainda-entra-no-sistema',
    chave: `ainda-entra/${conta.uid}/${ficha.id}/${dataDaSaida(ficha) ?? ''}`,
    origem: { colecao: 'funcionarios', id: ficha.id },
    para: administradores.flatMap(({ perfil }) => perfil?.email ?? []),
    carta: { assunto: `${ficha.nome} saiu da empresa e ainda entra no sistema`, texto: frase },
  })
}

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
    const contas = (await atoresDoAmbiente(meios, ambiente)).filter(quem => quem.perfil?.funcionarioId)
    if (!contas.length) return
    const fichas = await banco.buscar(`${raiz}/funcionarios`)
    const cpfsNoQuadro = new Set(fichas.filter(ficha => estaAtivaEm(ficha, dia)).map(({ cpf }) => soDigitos(cpf)))
    cpfsNoQuadro.delete('')
    // Quem tem outra ficha aberta mudou de contrato, e continua a trabalhar aqui.
    const saiu = (ficha?: Funcionario | null) =>
      !!ficha && !estaAtivaEm(ficha, dia) && !cpfsNoQuadro.has(soDigitos(ficha.cpf))
    const sairam = mapaPorId(fichas.filter(saiu))

    for (const { uid, perfil } of contas.filter(conta => !papelNoEscritorio(conta))) {
      const fichaId = perfil!.funcionarioId!
      if (!sairam.has(fichaId)) continue
      const caminho = `${raiz}/usuarios/${uid}` as const
      await banco.transacao(async t => {
        const guardada = await t.ler<PerfilDeUsuario>(caminho)
        const mudou = guardada?.funcionarioId !== fichaId || guardada.role !== perfil!.role
        if (mudou || !usuarioAtivo(guardada) || !saiu(await t.ler(`${raiz}/funcionarios/${fichaId}`))) return
        t.atualizar(caminho, { ativo: false, bloqueadoNaSaida: Date.now() })
        anotarDaRotina(t, ambiente, {
          acao: 'alteracao',
          colecao: 'usuarios',
          docId: uid,
          antes: guardada,
          depois: { ...guardada, ativo: false },
        })
      })
    }
    for (const conta of contas.filter(papelNoEscritorio)) {
      const ficha = sairam.get(conta.perfil!.funcionarioId!)
      if (ficha) await avisarDeQuemAindaEntra(meios, ambiente, conta, ficha)
    }
  },
})
