import { abrirPapel } from '@/data/papel/abrir'
import { useToast } from '@/data/ui/avisos/toasts'

/** Abre o papel e, se não deu, diz por quê. `janela` é a que se abriu no clique, antes de alguma espera. */
export function useImprimir() {
  const notificar = useToast()
  return (html: string, oQue = 'o relatório', janela?: Window | null): void => {
    const erro = abrirPapel(html, oQue, janela)
    if (erro) notificar(erro, 'error')
  }
}
