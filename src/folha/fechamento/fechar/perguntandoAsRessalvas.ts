import { formatarCentavos } from '@/data/texto/dinheiro'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import type { LinhaDaFolhaFechada, RessalvaDaFolha } from '../../folhaFechada'
import { mudarFechamento } from '../usePedidoDoFechamento'
import { dizendoODiaDaDiferenca } from './dizendoODiaDaDiferenca'
import { perguntaDoServidor } from './perguntas'

/** O servidor vê a empresa inteira, e pode ter uma ressalva que a página não mostrou. Nulo: a pessoa voltou. */
export const perguntandoAsRessalvas = <R>(
  fechar: (aceitas?: string[]) => Promise<R>,
  jaAceitas: readonly string[] = [],
): Promise<R | null> =>
  fechar().catch(async erro => {
    const ressalvas: RessalvaDaFolha[] | undefined = erro?.details?.ressalvas
    if (!ressalvas) throw erro
    const novas = ressalvas.filter(({ chave }) => !jaAceitas.includes(chave))
    const aceitou = await pedirConfirmacao(perguntaDoServidor(novas))
    return aceitou ? fechar(ressalvas.map(({ chave }) => chave)) : null
  })

/** Fecha de novo quem se reabriu sozinho, e responde a frase a dizer. Sem a assinatura, vale a conta do servidor. */
export async function fecharDeNovo(
  folhaId: string,
  paga: LinhaDaFolhaFechada,
  assinatura = '',
): Promise<string | null> {
  const { funcionarioId, funcionarioNome, r } = paga
  const pedido = { id: folhaId, acao: 'fecharPessoa', funcionarioId, assinatura } as const
  const folha = await dizendoODiaDaDiferenca(funcionarioNome, diaDaDiferenca =>
    perguntandoAsRessalvas((ressalvas = []) => mudarFechamento({ ...pedido, ressalvas, diaDaDiferenca })),
  )
  if (!folha) return null
  const agora = folha.historico?.at(-1)?.liquidoCentavos ?? r.liquido
  return `${funcionarioNome}: fechada de novo. Líquido pago ${formatarCentavos(r.liquido)} → agora ${formatarCentavos(agora)}. A versão paga ficou guardada; o resto da empresa não mudou.`
}
