import type { ReactNode } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Janela } from '@/data/ui/janelas/Janela'

export interface PropsDaJanela {
  ocupado: boolean
  /** O que não deu certo da última vez; a janela fica, para se tentar de novo. */
  erro?: string
  aoFechar: () => void
}

interface Props extends PropsDaJanela {
  titulo: string
  children: ReactNode
  rotulo: string
  /** Enquanto se espera: "Cancelando…". */
  fazendo: string
  perigo?: boolean
  vale: boolean
  aoConfirmar: () => void
}

/** Uma ação sobre um documento, com o que ela pede. */
export const JanelaDoDocumento = ({
  titulo,
  children,
  rotulo,
  fazendo,
  perigo,
  vale,
  ocupado,
  erro,
  aoFechar,
  aoConfirmar,
}: Props) => (
  <Janela
    open
    title={titulo}
    aoFechar={aoFechar}
    sair="Voltar"
    principal={{
      rotulo,
      fazendo,
      gravando: ocupado,
      disabled: !vale,
      variante: perigo ? 'perigo' : 'primario',
      aoClicar: aoConfirmar,
    }}
  >
    <div className="flex flex-col gap-4 text-sm leading-5 text-slate-700">
      {children}
      {erro && (
        <Aviso gravidade="impede" papel="alert">
          {erro}
        </Aviso>
      )}
    </div>
  </Janela>
)

interface PropsDoRotulo {
  nome: string
  apoio: string
}

export const RotuloComApoio = ({ nome, apoio }: PropsDoRotulo) => (
  <>
    {nome} <span className="font-normal text-slate-600">({apoio})</span>
  </>
)
