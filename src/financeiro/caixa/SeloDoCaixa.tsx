/*
 * Reduces the state of a cash box to one badge.
 */
import { hoje } from '@/data/calendario/fuso'
import { Selo } from '@/data/ui/avisos/Selo'
import { cobrancaDeContagem } from './contagem'
import { useCaixa } from './useCaixa'

/** O que o caixa pede primeiro, se pede algo. */
export function SeloDoCaixa({ contaId }: { contaId: string }) {
  const { estado, params, carregando, erro } = useCaixa(contaId)
  // Order is priority, as find takes the first truthy entry; zero pending differences is skipped
  // like false.
  const pendencia = [
    !estado.aberto && 'Falta abrir',
    estado.pendentes.length && 'Diferença a aprovar',
    estado.acimaDoTeto && 'Acima do teto',
    cobrancaDeContagem(estado, hoje(), params).atrasada && 'Falta contar',
  ].find(Boolean)
  // Without a complete reading no badge is drawn, since "Em dia" would have no basis.
  if (carregando || erro) return null
  return <Selo tom={pendencia ? 'atencao' : 'ok'}>{pendencia || 'Em dia'}</Selo>
}
