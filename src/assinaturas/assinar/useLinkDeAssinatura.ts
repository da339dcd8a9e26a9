import { useCallback, useEffect, useMemo, useState } from 'react'
import type { VistaDeQuemAssina, VistaDoLink } from '../contratos'
import type { LinkDeQuemAssina } from './arquivosDoLink'
import { pedirPeloLink } from './pedirNoLink'
import { novoRascunho, paraGuardar, type RascunhoDaResposta, retomarRascunho } from './rascunhoDaResposta'
import { type ReacaoAoErro, reacaoAoErro } from './reacaoAoErro'
import {
  chaveDaSessaoGuardada,
  prontoDoServidor,
  type RespostaPronta,
  retomarSessaoGuardada,
  type SessaoGuardada,
} from './sessaoGuardada'

interface Estado {
  abrir: VistaDoLink | null
  validar: VistaDeQuemAssina | null
  pronto: RespostaPronta | null
  /** Desde que a pessoa confirma o código até responder. */
  rascunho: RascunhoDaResposta | null
  falha: ReacaoAoErro | null
}

const NADA: Estado = { abrir: null, validar: null, pronto: null, rascunho: null, falha: null }

function lerGuardada(chave: string): Estado {
  try {
    const guardada = retomarSessaoGuardada(sessionStorage.getItem(chave), new Date().toISOString())
    if (!guardada) return NADA
    const { abrir, validar, pronto } = guardada
    return { ...NADA, abrir, validar, pronto, rascunho: pronto ? null : retomarRascunho(guardada) }
  } catch {
    return NADA
  }
}

function guardar(chave: string, { abrir, validar, pronto, rascunho }: Estado): void {
  try {
    if (!abrir || !validar) {
      sessionStorage.removeItem(chave)
      return
    }
    const guardada: SessaoGuardada = {
      v: 1,
      abrir,
      validar,
      pronto,
      ...(rascunho && { rascunho: paraGuardar(rascunho) }),
    }
    sessionStorage.setItem(chave, JSON.stringify(guardada))
  } catch {
    // Numa aba anônima sem armazenamento a pessoa assina do mesmo jeito; só não pode recarregar.
  }
}

/** Quem já respondeu vê a última tela, ainda que falte a resposta de outros. */
const jaRespondeu = (vista: VistaDoLink): RespostaPronta | null => {
  const pronto = prontoDoServidor(vista)
  if (pronto || !vista.respondido) return pronto
  const { resposta, respondeuEm, codigoVerificacao } = vista.respondido
  return { res: { ok: true, situacao: vista.situacao, codigoVerificacao, respondeuEm }, em: respondeuEm, resposta }
}

export function useLinkDeAssinatura(link: LinkDeQuemAssina) {
  const { orgId, token } = link
  const chave = chaveDaSessaoGuardada(orgId, token)
  const pedir = useMemo(() => pedirPeloLink({ orgId, token }), [orgId, token])
  const [estado, setEstado] = useState(() => lerGuardada(chave))
  const [tentativa, setTentativa] = useState(0)

  const semVista = !estado.abrir
  // biome-ignore lint/correctness/useExhaustiveDependencies: `tentativa` é o pedido de tentar de novo
  useEffect(() => {
    if (!semVista) return
    let saiu = false
    pedir({ acao: 'abrir' }).then(
      abrir => saiu || setEstado({ ...NADA, abrir, pronto: jaRespondeu(abrir) }),
      erro => saiu || setEstado({ ...NADA, falha: reacaoAoErro(erro, navigator.onLine) }),
    )
    return () => {
      saiu = true
    }
  }, [pedir, semVista, tentativa])

  const mudar = useCallback(
    (mudanca: Partial<Estado> | ((antes: Estado) => Partial<Estado>)) =>
      setEstado(antes => {
        const depois = { ...antes, ...(typeof mudanca === 'function' ? mudanca(antes) : mudanca) }
        guardar(chave, depois)
        return depois
      }),
    [chave],
  )

  // Quem recarrega a última tela quer saber como o documento está agora, e não como estava ao responder.
  const [retomada] = useState(() => !!estado.pronto)
  useEffect(() => {
    if (!retomada) return
    pedir({ acao: 'abrir' }).then(
      abrir => mudar({ abrir, ...(abrir.respondido && { pronto: jaRespondeu(abrir) }) }),
      () => {},
    )
  }, [retomada, pedir, mudar])

  return {
    ...estado,
    pedir,
    aoConfirmar: (validar: VistaDeQuemAssina) =>
      mudar(({ abrir, pronto, rascunho }) => ({
        validar,
        rascunho: rascunho ?? (pronto ? null : novoRascunho(validar, abrir!)),
      })),
    aoMudarVista: (mudanca: (antes: VistaDeQuemAssina) => Partial<VistaDeQuemAssina>) =>
      mudar(({ validar }) => ({ validar: validar && { ...validar, ...mudanca(validar) } })),
    aoMudarRascunho: (mudanca: (antes: RascunhoDaResposta) => Partial<RascunhoDaResposta>) =>
      mudar(({ rascunho }) => ({ rascunho: rascunho && { ...rascunho, ...mudanca(rascunho) } })),
    aoResponder: (pronto: RespostaPronta) => mudar({ pronto, rascunho: null }),
    /** A confirmação venceu: pede-se outro código, e o que a pessoa já fez fica. */
    aoVencer: useCallback(() => mudar({ validar: null }), [mudar]),
    /** O link deixou de valer com a página aberta. */
    aoMorrer: useCallback((falha: ReacaoAoErro) => mudar({ ...NADA, falha }), [mudar]),
    tentarDeNovo: () => {
      setEstado(NADA)
      setTentativa(n => n + 1)
    },
  }
}
