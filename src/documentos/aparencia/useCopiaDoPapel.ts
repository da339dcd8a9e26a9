import { useEffect, useMemo, useRef, useState } from 'react'
import { agoraEmISO } from '@/data/calendario/fuso'
import { type DesenhoDoLayout, normalizarLayout } from '@/data/papel/desenho'
import { LAYOUT_GERAL } from '@/data/papel/layouts'
import { useToast } from '@/data/ui/avisos/toasts'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { motivoDoErro } from '@/sessao/erros/frases'
import { useHistoricoDeEdicao } from '../editor/historicoDeEdicao'
import { chaveDaCopia, copiaGuardada, papeisQueSeguemOTema } from './copiaDeTrabalho'
import { nomeDoPapel, perguntaDoDesenhoComoTema, perguntaDoTemaGeral } from './perguntas'
import { guardarRascunhoDoLayout, lerRascunhoDoLayout } from './rascunhoDoLayout'
import { salvarLayout } from './salvarLayout'
import type { Autor, CopiaDeTrabalho, LayoutGuardado } from './tipos'

const ESPERA_DO_RASCUNHO_MS = 400

interface Pedido {
  papel: string
  registro: LayoutGuardado | undefined
  /** De quem é o navegador agora, e em que ambiente. */
  contexto: string
  autor: Autor
}

/** O layout de um papel em edição: o que se edita, o que está guardado e a cópia deste navegador. */
export function useCopiaDoPapel({ papel, registro, contexto, autor }: Pedido) {
  const notify = useToast()
  const guardada = useMemo(() => copiaGuardada(papel, registro), [papel, registro])
  const chaveGuardada = useMemo(() => chaveDaCopia(papel, guardada), [papel, guardada])
  const historico = useHistoricoDeEdicao<CopiaDeTrabalho>(guardada)
  const copia = historico.estado ?? guardada
  const chave = useMemo(() => chaveDaCopia(papel, copia), [papel, copia])
  const [base, setBase] = useState(chaveGuardada)
  const [vista, setVista] = useState(chaveGuardada)
  const [deOutro, setDeOutro] = useState(false)
  const [salvando, setSalvando] = useState(false)
  const [oferta, setOferta] = useState(() => {
    const lido = lerRascunhoDoLayout(contexto, papel)
    return lido && chaveDaCopia(papel, lido.rascunho) !== chaveGuardada ? lido : null
  })
  // Com a versão de um colega por baixo, voltar à de que se partiu também é uma mudança.
  const alterada = chave !== (deOutro ? chaveGuardada : base)
  const emEdicao = useRef(copia)
  useEffect(() => {
    emEdicao.current = copia
  }, [copia])

  // Um colega salvou este papel: quem não mexeu passa a ver o dele; quem mexeu fica a saber.
  // Enquanto se salva, o que muda é o próprio salvamento, que ainda pode ser recusado e voltar atrás.
  if (chaveGuardada !== vista && !salvando) {
    setVista(chaveGuardada)
    if (chaveGuardada !== base) {
      if (alterada) setDeOutro(true)
      else {
        historico.definir(guardada)
        setBase(chaveGuardada)
        setDeOutro(false)
      }
    }
  }

  const guardarRascunho = () => guardarRascunhoDoLayout(contexto, papel, { base, em: agoraEmISO(), rascunho: copia })

  useEffect(() => {
    if (!alterada) return
    const guardar = () => guardarRascunhoDoLayout(contexto, papel, { base, em: agoraEmISO(), rascunho: copia })
    const relogio = setTimeout(guardar, ESPERA_DO_RASCUNHO_MS)
    addEventListener('pagehide', guardar)
    return () => {
      clearTimeout(relogio)
      removeEventListener('pagehide', guardar)
    }
  }, [alterada, contexto, papel, base, copia])
  // Até o servidor responder, a cópia deste navegador é o que há para quem recarregar a página.
  const semRascunho = !alterada && !oferta && !salvando
  useEffect(() => {
    if (semRascunho) guardarRascunhoDoLayout(contexto, papel, null)
  }, [semRascunho, contexto, papel])

  const contar = (semVersao: unknown, feito: string) =>
    semVersao
      ? notify(`Layout salvo, mas o histórico não registrou esta versão: ${motivoDoErro(semVersao)}.`, 'error')
      : notify(feito)

  async function salvar() {
    if (!alterada || salvando) return
    const geral = papel === LAYOUT_GERAL
    if (geral && !(await pedirConfirmacao(perguntaDoTemaGeral(copia.modo, papeisQueSeguemOTema())))) return
    guardarRascunho()
    setSalvando(true)
    setBase(chave)
    setDeOutro(false)
    try {
      const semVersao = await salvarLayout(papel, copia, autor)
      // Sem rede a espera é longa, e nela se continua a desenhar.
      if (emEdicao.current === copia) {
        // Como ficou guardado: o que a conferência acertou se vê logo, e não só na impressora.
        historico.definir({ ...copia, layout: normalizarLayout(copia.layout) })
        guardarRascunhoDoLayout(contexto, papel, null)
      }
      setOferta(null)
      contar(
        semVersao,
        geral ? 'Tema geral salvo — já vale para os papéis que o seguem.' : `Layout de "${nomeDoPapel(papel)}" salvo.`,
      )
    } catch (erro) {
      setBase(base)
      setDeOutro(deOutro)
      notify(`Não consegui salvar: ${motivoDoErro(erro)}.`, 'error')
    } finally {
      setSalvando(false)
    }
  }

  async function usarComoTema() {
    if (alterada) return notify('Salve este papel antes: o tema geral recebe o desenho salvo.', 'error')
    if (!copia.layout || !(await pedirConfirmacao(perguntaDoDesenhoComoTema(papel, papeisQueSeguemOTema())))) return
    setSalvando(true)
    try {
      contar(
        await salvarLayout(LAYOUT_GERAL, { modo: 'proprio', layout: copia.layout }, autor),
        'Tema geral atualizado com este desenho.',
      )
    } catch (erro) {
      notify(`Não consegui: ${motivoDoErro(erro)}.`, 'error')
    } finally {
      setSalvando(false)
    }
  }

  return {
    copia,
    alterada,
    salvando,
    deOutro,
    oferta,
    historico,
    guardarRascunho,
    salvar,
    usarComoTema,
    /** Troca por outra cópia, por salvar. */
    carregar: (nova: CopiaDeTrabalho) => historico.mudar(() => nova),
    mudarDesenho: (mudanca: (desenho: DesenhoDoLayout) => DesenhoDoLayout, grupo?: string) =>
      historico.mudar(atual => (atual.layout ? { ...atual, layout: mudanca(atual.layout) } : atual), grupo),
    descartar() {
      historico.mudar(() => guardada)
      setBase(chaveGuardada)
      setDeOutro(false)
    },
    recuperar() {
      if (!oferta) return
      historico.mudar(() => oferta.rascunho)
      setDeOutro(oferta.base !== chaveGuardada)
      setOferta(null)
    },
    dispensarOferta: () => setOferta(null),
  }
}
