/*
 * Keeps the dashboard draft an Admin edits next to the stored config it started from. The stored
 * config becomes a Base, the history holds the draft, and comparing canonical texts tells whether
 * there is something to save or a conflict with what someone else stored. An effect follows the
 * record while no save runs, and another keeps a delayed copy in the browser, which can be offered
 * back the next time the editor opens. Saving puts the draft's changes over the latest record,
 * writes it, and then tries to add a version to the history.
 */
import { useEffect, useEffectEvent, useMemo, useState } from 'react'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { useAmbiente } from '@/data/leituras/ganchos'
import { textoCanonico } from '@/data/texto/textoCanonico'
import { usePerguntaAoSair } from '@/data/ui/janelas/usePerguntaAoSair'
import { useAuth } from '@/sessao/contexto'
import { motivoDoErro } from '@/sessao/erros/frases'
import type { PapelBase } from '@/sessao/tipos'
import { arranjoPadrao } from '../quadro/arranjo/arranjo'
import { blocosDoPainel, blocosOrfaos } from '../quadro/arranjo/blocos'
import type { ConfigDoPainel, CoresDoPainel, MontagemDoPainel } from '../quadro/tipos'
import { useConfigDoPainel } from '../quadro/useConfigDoPainel'
import {
  baseDaCopia,
  chaveDoRascunho,
  lerRascunhoGuardado,
  partesDoRascunho,
  type RascunhoDoPainel,
  type RascunhoGuardado,
  rascunhoDoConfig,
  sobreONovo,
} from './rascunho'
import { type OpcoesDaMudanca, useHistorico } from './useHistorico'
import { guardarVersao } from './versoes'

const ESPERA_DA_COPIA_MS = 400
const VAZIO: ConfigDoPainel = {}

interface Base {
  rascunho: RascunhoDoPainel
  texto: string
}
const comTexto = (rascunho: RascunhoDoPainel): Base => ({ rascunho, texto: textoCanonico(rascunho) })

function guardarNoNavegador(chave: string, copia: RascunhoGuardado | null): void {
  try {
    if (copia) localStorage.setItem(chave, JSON.stringify(copia))
    else localStorage.removeItem(chave)
  } catch {
    // Sem onde guardar, o rascunho vale enquanto a página estiver aberta.
  }
}

/** O painel que o Admin arruma: o rascunho, o que mudou nas mãos de outra pessoa e o que se salva. */
export function useEditorDoPainel() {
  const { profile, user } = useAuth()
  const chave = chaveDoRascunho(useAmbiente(), profile?.uid)
  const { config: lido, carregando, erro: erroAoLer } = useConfigDoPainel()
  // Null means not known yet, or not readable, and then no base is set. A finished read that found
  // nothing counts as an empty config, so a first edit is possible.
  const config = lido ?? (carregando || erroAoLer ? null : VAZIO)
  const doRegistro = useMemo(() => config && comTexto(rascunhoDoConfig(config)), [config])

  const hist = useHistorico<RascunhoDoPainel>(useMemo(() => rascunhoDoConfig(VAZIO), []))
  const rascunho = hist.atual
  const texto = useMemo(() => textoCanonico(rascunho), [rascunho])
  const [base, setBase] = useState<Base | null>(null)
  const [salvando, setSalvando] = useState(false)
  const [recuperavel, setRecuperavel] = useState<RascunhoGuardado | null>(null)
  // Compared by content and not by a flag: undoing back to the base makes the draft clean again.
  const sujo = base !== null && texto !== base.texto
  // The record moved away from the base while there are unsaved changes. During a save it stays
  // false, since the record may already show what is being written.
  const conflito = sujo && !salvando && doRegistro !== null && doRegistro.texto !== base.texto

  function partirDe(novo: Base) {
    hist.reiniciar(novo.rascunho)
    setBase(novo)
  }

  // An effect event, so it sees the current base and draft without making the effect below run
  // again at each edit.
  const acompanhar = useEffectEvent((novo: Base) => {
    // First arrival of the record: the browser copy is only offered, never applied by itself, and
    // one equal to the record is not worth offering.
    if (base === null) {
      const copia = lerRascunhoGuardado(chave)
      setRecuperavel(copia && textoCanonico(copia.rascunho) !== novo.texto ? copia : null)
      // Later arrivals replace the draft only when nothing is lost: it is clean, or already says
      // the same as the new record. Otherwise the base stays put and conflito turns true.
      partirDe(novo)
    } else if (novo.texto !== base.texto && (!sujo || texto === novo.texto)) partirDe(novo)
  })
  useEffect(() => {
    if (doRegistro && !salvando) acompanhar(doRegistro)
  }, [doRegistro, salvando])

  usePerguntaAoSair({ alterada: sujo, salvando })

  const textoDaBase = base?.texto
  const oferecendo = recuperavel !== null
  useEffect(() => {
    if (textoDaBase === undefined) return
    // A clean draft needs no copy, but one still on offer must survive until it is recovered,
    // forgotten or discarded.
    if (!sujo) {
      if (!oferecendo) guardarNoNavegador(chave, null)
      return
    }
    // Each edit cancels the previous timer: edits at 0, 200 and 300 ms give a single write at 700
    // ms.
    const espera = setTimeout(
      () => guardarNoNavegador(chave, { base: textoDaBase, em: new Date().toISOString(), rascunho }),
      ESPERA_DA_COPIA_MS,
    )
    return () => clearTimeout(espera)
  }, [chave, textoDaBase, sujo, rascunho, oferecendo])

  // Starts from hist.ler() and not from the rendered draft, so two changes made before a redraw
  // add up instead of the second erasing the first.
  const mudar = (parte: Partial<RascunhoDoPainel>, opcoes?: OpcoesDaMudanca<RascunhoDoPainel>) =>
    hist.registrar({ ...hist.ler(), ...parte }, opcoes)

  function mudarArranjo(
    arranjo: MontagemDoPainel,
    { de, ...opcoes }: Omit<OpcoesDaMudanca<RascunhoDoPainel>, 'de'> & { de?: MontagemDoPainel } = {},
  ) {
    // The history stores whole drafts, so the arrangement from before the gesture is wrapped in
    // the current draft to become the undo point.
    mudar({ arranjo, montado: true }, { ...opcoes, ...(de && { de: { ...hist.ler(), arranjo: de } }) })
  }

  function mudarPapeis(id: string, papeis: readonly PapelBase[]) {
    const { blocos } = hist.ler()
    const escolhida = { id, papeis: [...papeis] }
    if (blocos.some(bloco => bloco.id === id))
      return mudar({ blocos: blocos.map(bloco => (bloco.id === id ? { ...bloco, ...escolhida } : bloco)) })
    // A block not yet in the draft takes the visibility blocosDoPainel gives it, or true if it is
    // not listed there, so choosing roles does not change whether it shows.
    const { visivel = true } = blocosDoPainel({ blocos: [...blocos] }).find(bloco => bloco.id === id) ?? {}
    mudar({ blocos: [...blocos, { ...escolhida, visivel }] })
  }

  const orfas = useMemo(() => blocosOrfaos({ blocos: [...rascunho.blocos] }), [rascunho.blocos])

  function descartar() {
    if (doRegistro) partirDe(doRegistro)
    guardarNoNavegador(chave, null)
  }

  function manterAMinha() {
    if (!doRegistro || !base) return
    // Takes the old base, the draft and the record, to carry the Admin's changes over to what the
    // other person saved. With the record as the new base the conflict ends, and the undo steps
    // start over.
    hist.reiniciar(sobreONovo(base.rascunho, hist.ler(), doRegistro.rascunho))
    setBase(doRegistro)
  }

  function recuperar() {
    if (!recuperavel || !base) return
    const comeco = baseDaCopia(recuperavel)
    // Goes through mudar, so recovering can be undone. When the copy yields no starting point
    // there is nothing to compare it with, and its draft goes in whole.
    mudar(comeco ? sobreONovo(comeco, recuperavel.rascunho, base.rascunho) : recuperavel.rascunho)
    setRecuperavel(null)
  }

  function esquecer() {
    guardarNoNavegador(chave, null)
    setRecuperavel(null)
  }

  /** A frase de aviso quando o painel foi salvo e a versão não entrou no histórico. */
  async function salvar(): Promise<string | null> {
    if (!base || !doRegistro) return null
    // The draft as it stands when the save begins; compared after the write with the draft of that
    // moment, it separates the edits made meanwhile.
    const meu = hist.ler()
    const salvo = comTexto(sobreONovo(base.rascunho, meu, doRegistro.rascunho))
    const antes = partesDoRascunho(doRegistro.rascunho)
    const partes = partesDoRascunho(salvo.rascunho)
    const por = profile?.nome || user?.email || 'Administrador'
    setSalvando(true)
    try {
      // If this fails, the error reaches the caller and neither base nor draft has changed, so the
      // work remains unsaved and can be tried again.
      await gravarEdicao('config', 'painel', antes, partes, {
        ler: guardado => partesDoRascunho(rascunhoDoConfig(guardado)),
        criar: true,
        sempre: { atualizadoPor: por },
      })
      // O que se mudou enquanto salvava continua por salvar.
      hist.reiniciar(sobreONovo(meu, hist.ler(), salvo.rascunho))
      setBase(salvo)
      setRecuperavel(null)
      guardarNoNavegador(chave, null)
    } finally {
      setSalvando(false)
    }
    // The history keeps arrangements only: a save that touched just colours or roles adds no
    // version.
    if (textoCanonico(partes.arranjo) === textoCanonico(antes.arranjo)) return null
    try {
      await guardarVersao({ em: new Date().toISOString(), por, arranjo: partes.arranjo })
      return null
    } catch (erro) {
      return `O painel foi salvo, mas a versão não ficou no histórico: ${motivoDoErro(erro)}.`
    }
  }

  return {
    config,
    carregando,
    erroAoLer,
    /** Já há de onde partir. */
    pronto: base !== null,
    rascunho,
    hist,
    sujo,
    salvando,
    salvar,
    descartar,
    mudarArranjo,
    // The shared key joins consecutive colour changes in one step: after going through three
    // colours, one undo returns to the one before the first.
    mudarCores: (cores: CoresDoPainel) => mudar({ cores }, { chave: 'cores' }),
    mudarPapeis,
    orfas,
    limparOrfas: () => mudar({ blocos: hist.ler().blocos.filter(({ id }) => !orfas.includes(id)) }),
    conflito,
    manterAMinha,
    recuperavel: sujo ? null : recuperavel,
    recuperar,
    esquecer,
    // Builds the default from the draft's blocks, so role choices not saved yet are kept, and it
    // can be undone like another change.
    voltarAoPadrao: () =>
      mudar({ arranjo: arranjoPadrao({ ...config, blocos: [...hist.ler().blocos] }), montado: false }),
  }
}

export type EditorDoPainel = ReturnType<typeof useEditorDoPainel>
