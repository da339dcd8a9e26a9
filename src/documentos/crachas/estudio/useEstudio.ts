import { useLayoutEffect, useRef, useState } from 'react'
import { useHistoricoDeEdicao } from '../../editor/historicoDeEdicao'
import type { ElementoDoCracha, Face, ModeloDeCracha } from '../tipos'
import { novoElemento, type PedidoDeElemento, trocarElemento } from './elementos'

const COR_DAS_FORMAS = '#1e3a8a'

/** O modelo aberto, com desfazer e refazer, e o que se está vendo dele. */
export function useEstudio(modelos: readonly ModeloDeCracha[]) {
  const historico = useHistoricoDeEdicao<ModeloDeCracha>()
  const { estado: modelo, mudar, definir } = historico
  const [guardado, setGuardado] = useState<ModeloDeCracha | null>(null)
  const [face, setFace] = useState<Face>('frente')
  const [escolhido, setEscolhido] = useState('')
  const naTela = useRef(modelo)
  useLayoutEffect(() => {
    naTela.current = modelo
  }, [modelo])
  const elemento = modelo?.campos.find(({ id }) => id === escolhido) ?? null

  const abrir = (novo: ModeloDeCracha | null, comoEsta = novo) => {
    definir(novo)
    setGuardado(comoEsta)
  }
  /** Mudou desde que foi salvo, ou nunca foi. */
  const porSalvar = modelo !== null && modelo !== guardado
  const noServidor = modelos.find(({ id }) => id === modelo?.id)
  const maisNovo = noServidor && (noServidor.atualizadoEm ?? '') > (modelo?.atualizadoEm ?? '') ? noServidor : null
  // Um colega salvou o modelo que aqui só se olha: sem isto, a próxima mudança apagaria a dele.
  if (maisNovo && !porSalvar) abrir(maisNovo)

  return {
    ...historico,
    modelo,
    porSalvar,
    /** Um colega o salvou enquanto aqui se mudava. */
    deOutro: porSalvar && maisNovo !== null,
    face,
    elemento,
    verFace(nova: Face) {
      setFace(nova)
      setEscolhido('')
    },
    escolher: (qual: Pick<ElementoDoCracha, 'id' | 'face'> | null) => {
      if (qual) setFace(qual.face)
      setEscolhido(qual?.id ?? '')
    },
    abrir(novo: ModeloDeCracha | null) {
      abrir(novo)
      setFace('frente')
      setEscolhido('')
    },
    /** De um modelo pronto ou de uma cópia: ainda não está guardado. */
    abrirPorSalvar(novo: ModeloDeCracha) {
      abrir(novo, null)
      setFace('frente')
      setEscolhido('')
    },
    /** A imagem que se enviava para um modelo não pode cair no que se abriu depois. */
    continuaAberto: (id: string) => naTela.current?.id === id,
    /** O que se mudou enquanto ele ia ao servidor fica na tela, por salvar. */
    ficouSalvo(enviado: ModeloDeCracha, salvo: ModeloDeCracha) {
      if (naTela.current === enviado) abrir(salvo)
      else setGuardado(salvo)
    },
    mudarModelo: (campos: Partial<ModeloDeCracha>, grupo?: string) => mudar(atual => ({ ...atual, ...campos }), grupo),
    mudarElemento(campos: Partial<ElementoDoCracha>, grupo?: string) {
      if (elemento) mudar(atual => trocarElemento(atual, elemento.id, este => ({ ...este, ...campos })), grupo)
    },
    por(pedido: PedidoDeElemento) {
      if (!modelo) return
      const novo = novoElemento(modelo, face, pedido, COR_DAS_FORMAS)
      mudar(atual => ({ ...atual, campos: [...atual.campos, novo] }))
      setEscolhido(novo.id)
    },
  }
}

export type Estudio = ReturnType<typeof useEstudio>
