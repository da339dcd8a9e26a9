import { useState } from 'react'
import { useToast } from '@/data/ui/avisos/toasts'
import { motivoDoErro } from '@/sessao/erros/frases'

/** O que dizer da falha: a frase inteira, ou o que completa "Não consegui …". */
type Falha = string | ((erro: unknown) => string)

/** Uma gravação de cada vez, contada num aviso. `fazer` responde se deu certo. */
export function useAto() {
  const avisar = useToast()
  const [ocupado, setOcupado] = useState(false)
  async function fazer(ato: () => Promise<unknown>, sucesso: string, falha: Falha): Promise<boolean> {
    setOcupado(true)
    try {
      await ato()
      avisar(sucesso)
      return true
    } catch (erro) {
      avisar(typeof falha === 'string' ? `Não consegui ${falha}: ${motivoDoErro(erro)}.` : falha(erro), 'error')
      return false
    } finally {
      setOcupado(false)
    }
  }
  return { ocupado, fazer }
}
