/*
 * Gives a screen one part of the portal from the visit's shared memory, asking the server when the
 * stored answer is stale or a reload is forced. The effect only starts requests and records
 * failures; the answer itself is read from the memory on each render.
 */
import { useEffect, useRef, useState } from 'react'
import { classeDoErro } from '@/sessao/erros/classes'
import type { AcaoDoPortal, DadosDaParte, MotivoDoPortal } from '../meu/tipos'
import { usePortal } from './contexto'
import { falhaDoPortal } from './falhaDoPortal'
import { chaveDaParte, estaFresca, pedirParte } from './parteDoPortal'

export interface EstadoDoPortalMeu<Dados = unknown> {
  dados: Dados | null
  /** Por que o servidor não mostra esta parte a esta pessoa. */
  motivo: MotivoDoPortal | null
  avisos: readonly string[]
  erro: string
  carregando: boolean
  recarregar: () => void
}

/**
 * One constant array, so a part without notices keeps the same reference between renders.
 */
const NENHUM: readonly string[] = []

/** Uma parte do portal, como o servidor a conta para quem está dentro. */
export function usePortalMeu<Acao extends AcaoDoPortal>(
  acao: Acao,
  mes: string | null = null,
  ligado = true,
): EstadoDoPortalMeu<DadosDaParte<Acao>> {
  const { fonte, memoria, voando, versao, rede, perdeuAcesso } = usePortal()
  const chave = chaveDaParte(acao, mes)
  const [vez, setVez] = useState(0)
  const vezPedida = useRef(0)
  const [pedindo, setPedindo] = useState('')
  const [falha, setFalha] = useState({ chave: '', texto: '' })

  // biome-ignore lint/correctness/useExhaustiveDependencies: o que se esqueceu, e a rede que voltou, pedem de novo.
  useEffect(() => {
    if (!ligado) return
    // recarregar raises vez, which skips the freshness check once. Recording it in the ref keeps a
    // later change of month from being forced as well.
    const forcada = vezPedida.current !== vez
    vezPedida.current = vez
    if (!forcada && estaFresca({ memoria, voando }, chave)) return
    let naTela = true
    setPedindo(chave)
    setFalha({ chave: '', texto: '' })
    pedirParte(fonte, { memoria, voando }, acao, mes)
      .catch(erro => {
        // After unmounting or a change of part, a late failure must not touch the state of what is
        // now shown.
        if (!naTela) return
        if (classeDoErro(erro) === 'permission-denied') return perdeuAcesso(falhaDoPortal(erro, 'abrir o portal'))
        console.error(`portal: ${acao} não abriu`, erro)
        setFalha({ chave, texto: falhaDoPortal(erro, 'abrir esta parte') })
      })
      .finally(() => naTela && setPedindo(''))
    return () => {
      naTela = false
    }
  }, [chave, fonte, versao, rede, vez, ligado])

  // Changing the Map does not render anything by itself: clearing pedindo when the request ends is
  // what brings the new answer to the screen.
  const resposta = memoria.get(chave)?.resposta
  return {
    dados: resposta?.ok ? (resposta.dados as DadosDaParte<Acao>) : null,
    motivo: resposta && !resposta.ok ? resposta.motivo : null,
    avisos: (resposta?.ok && resposta.avisos) || NENHUM,
    erro: !resposta && falha.chave === chave ? falha.texto : '',
    carregando: !resposta && ligado && (pedindo === chave || falha.chave !== chave),
    recarregar: () => setVez(vez + 1),
  }
}
