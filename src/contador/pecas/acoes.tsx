import { type ComponentProps, type ReactNode, useRef, useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { contarGravacao } from '@/data/ui/janelas/edicoes'
import { BotaoDeAcao } from '@/data/ui/pagina/Botao'
import { mensagemDaRecusa } from '@/sessao/erros/frases'
import { Girando } from '../Girando'

/** Uma ação de cada vez: o segundo clique não faz nada e responde falso. */
export function useAcaoDaCentral() {
  const [indo, setIndo] = useState<string | null>(null)
  const [erro, setErro] = useState<string | null>(null)
  const ocupado = useRef(false)
  async function rodar(id: string, acao: () => Promise<unknown>, oQueSeFazia: string): Promise<boolean> {
    if (ocupado.current) return false
    ocupado.current = true
    setIndo(id)
    setErro(null)
    try {
      await acao()
      contarGravacao()
      return true
    } catch (falha) {
      setErro(mensagemDaRecusa(falha, oQueSeFazia))
      return false
    } finally {
      ocupado.current = false
      setIndo(null)
    }
  }
  return { indo, erro, rodar }
}

/** Sem texto, não aparece. */
export const AvisoDaCentral = ({ tom, children }: { tom: 'ok' | 'erro'; children?: ReactNode }) =>
  children ? (
    <Aviso gravidade={tom === 'ok' ? 'certo' : 'impede'} papel={tom === 'ok' ? 'status' : 'alert'}>
      {children}
    </Aviso>
  ) : null

type PropsDoBotao = ComponentProps<typeof BotaoDeAcao> & { ocupado?: boolean }

export const BotaoDaCentral = ({ ocupado, disabled, children, ...resto }: PropsDoBotao) => (
  <BotaoDeAcao {...resto} aria-busy={ocupado} disabled={ocupado || disabled}>
    {ocupado && <Girando />}
    {children}
  </BotaoDeAcao>
)
