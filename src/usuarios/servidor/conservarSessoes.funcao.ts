import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { anotarAcaoNaTrilha } from '@/data/servidor/trilha'
import { administraAEmpresaToda } from '@/sessao/permissoes/alcance'

/** Vale para a empresa toda: quem fecha o navegador continua dentro, ou entra outra vez com a senha. */
export default funcao({
  entrada: z.object({ conserva: z.boolean() }),
  quem: administraAEmpresaToda,
  async executar({ conserva }, { ator, banco }): Promise<void> {
    const lote = banco.lote()
    lote.mesclar(`orgs/${ator.orgId}`, { sessaoAoFecharNavegador: conserva ? 'manter' : 'encerrar' })
    anotarAcaoNaTrilha(lote, ator, {
      colecao: 'usuarios',
      docId: 'sessoes',
      alvo: 'Todos os acessos',
      resumo: conserva
        ? 'Fechar o navegador deixou de encerrar a sessão'
        : 'Fechar o navegador voltou a encerrar a sessão',
    })
    await banco.escrever(lote)
  },
})
