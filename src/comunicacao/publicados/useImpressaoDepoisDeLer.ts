import { abrirPapel, papelNaPropriaTela } from '@/data/papel/abrir'
import { useToast } from '@/data/ui/avisos/toasts'
import { mensagemDeErro } from '@/sessao/erros/frases'

/** Abre um papel que ainda se vai ler. Chame no clique: depois de uma espera, o navegador bloquearia a janela. */
export function useImpressaoDepoisDeLer(): (papel: () => Promise<string>, oQue: string) => Promise<void> {
  const notificar = useToast()
  return async (papel, oQue) => {
    const janela = papelNaPropriaTela() ? null : window.open('', '_blank')
    try {
      const problema = abrirPapel(await papel(), oQue, janela)
      if (problema) notificar(problema, 'error')
    } catch (erro) {
      janela?.close()
      notificar(mensagemDeErro(erro, `abrir ${oQue}`), 'error')
    }
  }
}
