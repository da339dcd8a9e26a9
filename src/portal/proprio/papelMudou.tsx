import { useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'

/** O papel na tela é sempre o que vale agora: quem lia o de antes confere o novo, e só então responde a ele. */
export function usePapelConferido({ hash }: { hash: string }) {
  const [conferido, setConferido] = useState(hash)
  const pedido = (
    <Aviso
      papel="alert"
      acoes={
        <Botao variante="secundario" onClick={() => setConferido(hash)}>
          Já li o novo
        </Botao>
      }
    >
      Este papel mudou enquanto você o lia. Confira o novo antes de responder.
    </Aviso>
  )
  return hash === conferido ? null : pedido
}
