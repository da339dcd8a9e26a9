import { nuvemAtual } from '@nuvem/cliente/nuvem'
import { type ReactNode, useCallback, useEffect, useMemo, useRef, useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { hoje as hojeNoNegocio } from '@/data/calendario/fuso'
import type { AcaoDoPortal } from '../meu/tipos'
import { lerCaminho } from './caminhos'
import { type ContextoDoPortal, ContextoDoPortalAberto } from './contexto'
import type { FonteDoPortal } from './fonteDoPortal'
import { esquecerPartes, type MemoriaDoPortal } from './parteDoPortal'
import { guardarPreferencias, lerPreferencias } from './preferencias'

/** Onde a pessoa está no portal, e como ela vai a outro lugar. */
export interface DestinoNoPortal {
  base: string
  /** O que vem depois da base no endereço. */
  caminho: string
  consulta: string
  /** Para um endereço do site, ou um passo no histórico. */
  navegar: (para: string | -1, opcoes?: { replace?: boolean }) => void
}

interface Props extends DestinoNoPortal {
  fonte: FonteDoPortal
  guardado: MemoriaDoPortal
  compartilhado: boolean
  /** Aumenta quando é preciso perguntar de novo ao servidor se o acesso vale. */
  conferirAcesso?: number
  sair: () => void
  perdeuAcesso: (texto: string) => void
  hoje?: Dia
  children: ReactNode
}

/** Em que passo do histórico o navegador está; o roteador o anota em cada entrada. */
const passoNoHistorico = (): number => Number((history.state as { idx?: unknown } | null)?.idx ?? 0)

function useRede() {
  const [rede, setRede] = useState({ online: navigator.onLine !== false, vezes: 0 })
  useEffect(() => {
    const voltou = () => setRede(({ vezes }) => ({ online: true, vezes: vezes + 1 }))
    const caiu = () => setRede(({ vezes }) => ({ online: false, vezes }))
    addEventListener('online', voltou)
    addEventListener('offline', caiu)
    // Num sinal fraco o aparelho se diz com rede o tempo todo: quem sabe que o servidor voltou a responder é o canal.
    const nuvem = nuvemAtual()
    let respondia = nuvem.temServidor
    const parar = nuvem.aoMudarConexao(() => {
      if (nuvem.temServidor && !respondia) setRede(({ online, vezes }) => ({ online, vezes: vezes + 1 }))
      respondia = nuvem.temServidor
    })
    return () => {
      parar()
      removeEventListener('online', voltou)
      removeEventListener('offline', caiu)
    }
  }, [])
  return rede
}

function usePreferencias(compartilhado: boolean) {
  const [prefs, setPrefs] = useState(() => lerPreferencias(compartilhado))
  useEffect(() => {
    if (!prefs.letraMaior) return
    const { style } = document.documentElement
    const antes = style.fontSize
    style.fontSize = '120%'
    return () => {
      style.fontSize = antes
    }
  }, [prefs.letraMaior])
  const mudarPrefs: ContextoDoPortal['mudarPrefs'] = mudanca => {
    const novas = { ...prefs, ...mudanca }
    setPrefs(novas)
    guardarPreferencias(novas)
  }
  return { prefs, mudarPrefs }
}

export function ProvedorDoPortal(props: Props) {
  const { fonte, guardado, base, caminho, consulta, navegar, compartilhado, conferirAcesso = 0, children } = props
  const { prefs, mudarPrefs } = usePreferencias(compartilhado)
  const rede = useRede()
  const [versao, setVersao] = useState(0)
  const [navegou, setNavegou] = useState(0)
  const [passoAoAbrir] = useState(passoNoHistorico)
  const rascunhos = useRef(new Map<string, unknown>())

  const esquecer = useCallback(
    (...acoes: AcaoDoPortal[]) => {
      esquecerPartes(guardado, acoes)
      setVersao(v => v + 1)
    },
    [guardado],
  )
  useEffect(() => {
    if (conferirAcesso > 0) esquecer('resumo')
  }, [conferirAcesso, esquecer])

  const irPara = (destino: string, replace = false) => {
    setNavegou(navegou + 1)
    navegar(destino ? `${base}/${destino}` : base, { replace })
  }

  const contexto: ContextoDoPortal = {
    ...guardado,
    ...lerCaminho(caminho),
    fonte,
    base,
    consulta: useMemo(() => new URLSearchParams(consulta), [consulta]),
    ir: destino => irPara(destino),
    voltar: destino => irPara(destino, true),
    subir: destino => {
      if (passoNoHistorico() <= passoAoAbrir) return irPara(destino, true)
      setNavegou(navegou + 1)
      navegar(-1)
    },
    sair: props.sair,
    perdeuAcesso: props.perdeuAcesso,
    hoje: props.hoje ?? hojeNoNegocio(),
    online: rede.online,
    rede: rede.vezes,
    versao,
    esquecer,
    navegou,
    rascunhos: rascunhos.current,
    prefs,
    mudarPrefs,
  }
  return <ContextoDoPortalAberto value={contexto}>{children}</ContextoDoPortalAberto>
}
