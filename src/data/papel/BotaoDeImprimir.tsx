import { Check, Printer } from 'lucide-react'
import { useLayoutEffect, useRef, useState } from 'react'
import { fatiar } from '../empresa/fatiar'
import { MenuDeAcoes } from '../ui/janelas/MenuDeAcoes'
import { Botao, type VarianteDoBotao } from '../ui/pagina/Botao'

/** Com mais folhas que isso, a janela de impressão do navegador trava, e o papel pode não caber num texto. */
export const POR_IMPRESSAO = 300

interface Props<T> {
  /** A mesma lista enquanto não mudar quem se imprime: com outra, nada dela foi impresso ainda. */
  itens: readonly T[]
  rotulo: string
  variante?: VarianteDoBotao
  disabled?: boolean
  /** Verdadeiro quando o papel abriu. */
  aoImprimir: (itens: readonly T[]) => boolean | Promise<boolean>
}

/** Imprime todos de uma vez ou, quando são muitos, uma parte por vez. */
export function BotaoDeImprimir<T>({ itens, rotulo, variante = 'primario', disabled, aoImprimir }: Props<T>) {
  const [feitas, setFeitas] = useState<{ de: readonly T[]; partes: readonly number[] }>({ de: itens, partes: [] })
  // Quem imprime enquanto a lista se refaz espera pela nova, e é dela que o papel sai.
  const deAgora = useRef(itens)
  useLayoutEffect(() => {
    deAgora.current = itens
  })
  const impressas = feitas.de === itens ? feitas.partes : []
  const partes = fatiar(itens, POR_IMPRESSAO)
  const icone = <Printer aria-hidden size={16} />
  if (disabled || partes.length < 2)
    return (
      <Botao variante={variante} icone={icone} disabled={disabled} onClick={() => aoImprimir(itens)}>
        {rotulo}
      </Botao>
    )
  return (
    <MenuDeAcoes
      rotulo={rotulo}
      icone={icone}
      variante={variante}
      itens={partes.map((parte, i) => ({
        id: String(i),
        rotulo: `Parte ${i + 1} de ${partes.length}`,
        descricao: `${i * POR_IMPRESSAO + 1} a ${i * POR_IMPRESSAO + parte.length}${impressas.includes(i) ? ', já impressa' : ''}`,
        icone: impressas.includes(i) ? <Check aria-hidden /> : <Printer aria-hidden />,
        aoClicar: async () => {
          if (!(await aoImprimir(parte))) return
          const de = deAgora.current
          setFeitas(antes => ({ de, partes: [...(antes.de === de ? antes.partes : []), i] }))
        },
      }))}
    />
  )
}
