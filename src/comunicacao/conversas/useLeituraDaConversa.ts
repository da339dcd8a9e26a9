import { useEffect } from 'react'
import { updateItem } from '@/data/gravacao/itens'
import { chamarAcaoDoConector } from '../escritorio/conexao/chamarAcaoDoConector'
import type { ItemDaCaixa } from './conversaNaCaixa'

/** `lidaAte` diz ao servidor até onde se tinha lido o cliente, e não fica guardado. */
const marcarLida = ({
  origem,
  conversaId,
  janelaClienteEm,
}: Pick<ItemDaCaixa, 'origem' | 'conversaId' | 'janelaClienteEm'>): Promise<unknown> =>
  origem === 'qr'
    ? chamarAcaoDoConector('ler', { conversaId })
    : updateItem('wa_conversas', conversaId, { naoLidas: 0, lidaAte: janelaClienteEm ?? '' })

/** Quem abre a conversa leu o que há nela, e o que chegar enquanto a tem à frente. */
export function useLeituraDaConversa({ origem, conversaId, naoLidas, janelaClienteEm }: ItemDaCaixa) {
  useEffect(() => {
    if (naoLidas === 0) return
    const ler = () => {
      if (document.visibilityState === 'visible')
        marcarLida({ origem, conversaId, janelaClienteEm }).catch(erro => console.info('conversa por ler:', erro))
    }
    ler()
    document.addEventListener('visibilitychange', ler)
    return () => document.removeEventListener('visibilitychange', ler)
  }, [origem, conversaId, naoLidas, janelaClienteEm])
}
