import { useEffect } from 'react'
import { updateItem } from '@/data/gravacao/itens'
import { chamarAcaoDoConector } from '../escritorio/conexao/chamarAcaoDoConector'
import type { ItemDaCaixa } from './conversaNaCaixa'

/** `lidaAte` diz ao servidor o que se tinha à frente, e não fica guardado. */
const marcarLida = ({
  origem,
  conversaId,
  ultimaMsgEm: lidaAte,
}: Pick<ItemDaCaixa, 'origem' | 'conversaId' | 'ultimaMsgEm'>): Promise<unknown> =>
  origem === 'qr'
    ? chamarAcaoDoConector('ler', { conversaId })
    : updateItem('wa_conversas', conversaId, { naoLidas: 0, lidaAte })

/** Quem abre a conversa leu o que há nela, e o que chegar enquanto a tem à frente. */
export function useLeituraDaConversa({ origem, conversaId, naoLidas, ultimaMsgEm }: ItemDaCaixa) {
  useEffect(() => {
    if (naoLidas === 0) return
    const ler = () => {
      if (document.visibilityState === 'visible')
        marcarLida({ origem, conversaId, ultimaMsgEm }).catch(erro => console.info('conversa por ler:', erro))
    }
    ler()
    document.addEventListener('visibilitychange', ler)
    return () => document.removeEventListener('visibilitychange', ler)
  }, [origem, conversaId, naoLidas, ultimaMsgEm])
}
