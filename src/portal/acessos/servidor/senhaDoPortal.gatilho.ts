import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Funcionario } from '@/cadastro/tipos'
import { repetirSePodeIrMaisTarde } from '@/comunicacao/avisar/servidor/podeIrMaisTarde'
import { paraMs } from '@/data/calendario/fuso'
import { dataHoraBrAs } from '@/data/calendario/textos'
import { primeiroNome } from '@/data/texto/basico'
import type { PessoaDoPortal } from '@/sessao/tipos'

/** Com a senha leem-se os contracheques da pessoa, e responde-se aos papéis em seu nome: ela sabe de cada uma que se cria. */
export default gatilho<PessoaDoPortal>({
  colecao: 'portal_pessoas',
  quando: ({ antes, depois }) => !!depois?.senhas?.[0] && depois.senhas[0].criadaEm !== antes?.senhas?.[0]?.criadaEm,
  async executar({ ambiente, id, depois, em: desde }, meios) {
    const ficha = await meios.banco.ler<Funcionario>(`orgs/${ambiente}/funcionarios/${id}`)
    if (!ficha) return
    const { criadaEm, como } = depois!.senhas![0]!
    const nome = primeiroNome(ficha.nome)
    const em = dataHoraBrAs(criadaEm)
    const { avisarPessoa } = await import('@/comunicacao/avisar/servidor/avisarPessoa')
    const porSair = await avisarPessoa(
      meios,
      ambiente,
      { ...ficha, id },
      {
        // Pela conta, que vai com a pessoa quando duas fichas se juntam: a mesma senha não se avisa outra vez.
        id: `senha-do-portal-${depois!.uid}-${paraMs(criadaEm)}`,
        aviso: 'pessoas.senha-do-portal',
        motivo: `portal:${id}`,
        conteudo: {
          titulo: 'Portal do Colaborador: senha criada',
          texto: `Olá, ${nome}!\n\nA senha do seu Portal do Colaborador foi criada em ${em}, ${como}.\n\nSe não foi você, fale já com a empresa.`,
          valores: [nome, em, como],
        },
      },
    )
    repetirSePodeIrMaisTarde(porSair, desde)
  },
})
