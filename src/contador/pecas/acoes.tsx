/*
 * Runs the area's write actions with a shared busy and error state, and provides the notice and
 * the button that display them.
 */
import { type ComponentProps, type ReactNode, useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { BotaoDeAcao } from '@/data/ui/pagina/Botao'
import { Girando } from '../Girando'

/** Uma ação de cada vez, e qual: o segundo clique não faz nada e responde falso. */
export function useAcaoDaCentral() {
  const [ultima, setUltima] = useState('')
  const [erro, setErro] = useState('')
  const { gravar, gravando } = useGravacao({ mostrarErro: setErro })
  const rodar = (id: string, acao: () => Promise<unknown>, oQueSeFazia: string) =>
    gravar(async () => {
      // Set inside the callback, so a call that `gravar` turns away doesn't replace the name of
      // the action under way.
      setUltima(id)
      await acao()
      return ''
    }, oQueSeFazia)
  // `ultima` keeps its value after the action ends, so it counts only while `gravando`. An empty
  // error becomes null so that callers can write `erro ?? another error`.
  return { indo: gravando ? ultima : null, erro: erro || null, rodar }
}

/** Sem texto, não aparece. */
export const AvisoDaCentral = ({ tom, children }: { tom: 'ok' | 'erro'; children?: ReactNode }) =>
  children ? (
    <Aviso gravidade={tom === 'ok' ? 'certo' : 'impede'} papel={tom === 'ok' ? 'status' : 'alert'}>
      {children}
    </Aviso>
  ) : null

type PropsDoBotao = ComponentProps<typeof BotaoDeAcao> & { ocupado?: boolean }

/**
 * `ocupado` disables the button by itself, whatever `disabled` says.
 */
export const BotaoDaCentral = ({ ocupado, disabled, children, ...resto }: PropsDoBotao) => (
  <BotaoDeAcao {...resto} aria-busy={ocupado} disabled={ocupado || disabled}>
    {ocupado && <Girando />}
    {children}
  </BotaoDeAcao>
)
