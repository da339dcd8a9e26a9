import { useCallback, useEffect, useState } from 'react'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { esperarPelosModelos, loadFaceModels, modelosProntos } from './face'

/** Carrega os modelos quando a tela abre. */
export function useModelosDoRosto() {
  const [prontos, setProntos] = useState(modelosProntos)
  const [erro, setErro] = useState('')
  const carregar = useCallback(() => {
    setErro('')
    loadFaceModels().catch(falha => setErro(mensagemDeErro(falha, 'carregar a IA de reconhecimento')))
    // Numa linha fraca vêm depois do prazo: quem ouviu que demoraram não tem de pedir de novo o que está a chegar.
    esperarPelosModelos().then(
      () => {
        setErro('')
        setProntos(true)
      },
      () => {},
    )
  }, [])
  useEffect(carregar, [carregar])
  return { prontos, erro, tentarDeNovo: carregar }
}
