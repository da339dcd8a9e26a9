import { useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'

/** Por cima da tela, que continua como estava: o que se faz entretanto não se perde. */
export function AvisoDaHora() {
  const [lido, setLido] = useState(false)
  if (lido) return null
  return (
    <div className="fixed inset-x-3 top-3 camada-alarme mx-auto max-w-md shadow-lg">
      <Aviso papel="alert" gravidade="atencao" acoes={<Botao onClick={() => setLido(true)}>Entendi</Botao>}>
        Este aparelho perdeu a hora. Acerte a data e a hora dele; o que você registrar até lá fica guardado, e a hora se
        corrige quando o sinal voltar.
      </Aviso>
    </div>
  )
}
