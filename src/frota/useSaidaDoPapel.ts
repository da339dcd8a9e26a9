import { useState } from 'react'
import { abrirPapel, papelNaPropriaTela } from '@/data/papel/abrir'
import { montarPapel, type Papel } from '@/data/papel/documentoLayout'
import { useToast } from '@/data/ui/avisos/toasts'
import { motivoDoErro } from '@/sessao/erros/frases'

/** Imprime um papel ou guarda-o em PDF. `oQue` é "a ficha do veículo"; o papel pode ainda precisar de uma leitura. */
export function useSaidaDoPapel(oQue: string) {
  const notificar = useToast()
  const [ocupado, setOcupado] = useState<'imprimir' | 'pdf' | null>(null)

  async function sair(como: 'imprimir' | 'pdf', fazer: () => Promise<void>) {
    setOcupado(como)
    try {
      await fazer()
    } catch (erro) {
      notificar(`Não consegui montar ${oQue}: ${motivoDoErro(erro)}.`, 'error')
    } finally {
      setOcupado(null)
    }
  }

  const imprimir = (montar: () => Papel | Promise<Papel>) => {
    // No clique: depois de uma espera, o navegador bloqueia a janela.
    const janela = papelNaPropriaTela() ? null : window.open('', '_blank')
    return sair('imprimir', async () => {
      try {
        const problema = abrirPapel(montarPapel(await montar()), oQue, janela)
        if (problema) notificar(problema, 'error')
      } catch (erro) {
        janela?.close()
        throw erro
      }
    })
  }

  const baixarPdf = (montar: () => Papel | Promise<Papel>, arquivo: string) =>
    sair('pdf', async () => {
      const { exportarPdf } = await import('@/data/pdf/pdfDoDocumento')
      if ((await exportarPdf(montarPapel(await montar()), arquivo)) === 'baixado')
        notificar('PDF baixado — está na pasta de downloads.')
    })

  return { imprimir, baixarPdf, ocupado }
}
