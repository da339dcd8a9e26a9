import { useCallback, useEffect, useState } from 'react'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { loadFaceModels, modelosProntos } from './face'

/** Carrega os modelos quando a tela abre. */
export function useModelosDoRosto() {
  const [prontos, setProntos] = useState(modelosProntos)
  const [erro, setErro] = useState('')
  const carregar = useCallback(() => {
    setErro('')
    loadFaceModels().then(
      () => setProntos(true),
      falha => setErro(mensagemDeErro(falha, 'carregar a IA de reconhecimento')),
    )
  }, [])
  useEffect(carregar, [carregar])
  return { prontos, erro, tentarDeNovo: carregar }
}
