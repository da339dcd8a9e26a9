import { type ReactNode, useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Janela } from '@/data/ui/janelas/Janela'

interface Props {
  titulo: string
  children: ReactNode
  rotulo?: string
  /** "apagar o contato", para dizer o que não deu certo. */
  oQueSeFaz: string
  apagar: () => Promise<string>
  aoFechar: () => void
}

/** A pergunta fica aberta com o porquê quando não dá certo, para se tentar de novo. */
export function JanelaDeApagar({ titulo, children, rotulo = 'Apagar', oQueSeFaz, apagar, aoFechar }: Props) {
  const [erro, setErro] = useState('')
  const { gravar, gravando } = useGravacao({ mostrarErro: setErro })
  return (
    <Janela
      open
      aoFechar={aoFechar}
      title={titulo}
      principal={{
        rotulo,
        fazendo: 'Apagando…',
        gravando,
        variante: 'perigo',
        aoClicar: async () => (await gravar(apagar, oQueSeFaz)) && aoFechar(),
      }}
    >
      <div className="flex flex-col gap-3 text-sm text-slate-700">
        <p>{children}</p>
        {erro && (
          <Aviso gravidade="impede" papel="alert">
            {erro}
          </Aviso>
        )}
      </div>
    </Janela>
  )
}
