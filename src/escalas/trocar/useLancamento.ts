import { useState } from 'react'
import { useToast } from '@/data/ui/avisos/toasts'
import { falhaAoLancar } from './falhas'

/** Um lançamento de cada vez; `gravar` devolve a frase do sucesso. */
export function useLancamento(oQue: Parameters<typeof falhaAoLancar>[1], aoConcluir: () => void) {
  const notificar = useToast()
  const [salvando, setSalvando] = useState(false)
  const [erro, setErro] = useState<string | null>(null)

  async function lancar(gravar: () => Promise<string>) {
    setSalvando(true)
    setErro(null)
    try {
      notificar(await gravar())
      aoConcluir()
    } catch (falha) {
      setErro(falhaAoLancar(falha, oQue))
    } finally {
      setSalvando(false)
    }
  }
  return { salvando, erro, lancar }
}
