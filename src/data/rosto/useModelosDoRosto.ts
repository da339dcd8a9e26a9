import { useCallback, useEffect, useState } from 'react'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { esperarPelosModelos, loadFaceModels, modelosProntos } from './face'

const TENTAR_SOZINHO_MS = 30_000

/** Carrega os modelos quando a tela abre. */
export function useModelosDoRosto() {
  const [prontos, setProntos] = useState(modelosProntos)
  const [erro, setErro] = useState('')
  // Numa linha fraca vêm depois do prazo: quem ouviu que demoraram não tem de pedir de novo o que está a chegar.
  const abrirQuandoChegarem = useCallback(() => {
    esperarPelosModelos().then(
      () => {
        setErro('')
        setProntos(true)
      },
      () => {},
    )
  }, [])
  const carregar = useCallback(() => {
    setErro('')
    loadFaceModels().catch(falha => setErro(mensagemDeErro(falha, 'carregar a IA de reconhecimento')))
    abrirQuandoChegarem()
  }, [abrirQuandoChegarem])
  useEffect(carregar, [carregar])
  // Diante de um relógio de parede não há quem peça de novo, até chegar alguém com pressa de bater o ponto.
  useEffect(() => {
    if (!erro) return
    const relogio = setInterval(abrirQuandoChegarem, TENTAR_SOZINHO_MS)
    return () => clearInterval(relogio)
  }, [erro, abrirQuandoChegarem])
  return { prontos, erro, tentarDeNovo: carregar }
}
