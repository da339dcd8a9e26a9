import { useRef, useState } from 'react'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { contarGravacao, esperasLargadas } from '../janelas/edicoes'
import { useToast } from './toasts'

interface ComoContar {
  /** As palavras de um erro; sem isto, as de `mensagemDeErro`. */
  frase?: (erro: unknown, oQueSeFazia: string) => string
  /** Mostra o erro na janela em vez do aviso, que some. Recebe uma frase vazia quando se tenta de novo. */
  mostrarErro?: (frase: string) => void
}

/**
 * Uma gravação de cada vez, com a frase dela, ou a do erro, num aviso.
 *
 *     const { gravar, gravando } = useGravacao()
 *     if (await gravar(() => salvarCentro(form), 'salvar o centro de custo')) aoFechar()
 *
 * O que se grava devolve a frase a dizer, ou uma vazia; nula, se a pessoa desistiu no caminho. `gravar` diz se deu certo,
 * e não o diz a quem fechou a janela sem esperar: ela fecharia a que se abriu depois.
 *
 * Onde os botões de muitas linhas não se desativam, o `ato` diz qual é: só o mesmo ato não se repete enquanto se grava, e o
 * que a pessoa pede para outra linha não se perde.
 */
export function useGravacao({ frase = mensagemDeErro, mostrarErro }: ComoContar = {}) {
  const notify = useToast()
  const [gravando, setGravando] = useState(false)
  // Dois cliques podem chegar antes de a tela saber do primeiro.
  const emCurso = useRef(new Set<string>())

  async function gravar(fazer: () => Promise<string | null>, oQueSeFazia = '', ato = ''): Promise<boolean> {
    const atos = emCurso.current
    if (atos.has(ato)) return false
    atos.add(ato)
    setGravando(true)
    mostrarErro?.('')
    const largadas = esperasLargadas()
    try {
      const feito = await fazer()
      if (feito) notify(feito)
      else if (feito === '') contarGravacao()
      return feito !== null && largadas === esperasLargadas()
    } catch (erro) {
      const dita = frase(erro, oQueSeFazia)
      if (mostrarErro) mostrarErro(dita)
      else notify(dita, 'error')
      return false
    } finally {
      atos.delete(ato)
      setGravando(atos.size > 0)
    }
  }
  return { gravar, gravando }
}
