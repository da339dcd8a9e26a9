/*
 * Holds the edit history of panels and colours, tells whether it differs from the last known base,
 * and saves it. Each config read is turned into editable walls, which replace the history only
 * while nothing is unsaved and no save is running. A save hands over both the stored form it
 * started from and the new one, so that changes made elsewhere meanwhile can be joined.
 */
import { useEffect, useEffectEvent, useMemo, useState } from 'react'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { textoCanonico } from '@/data/texto/textoCanonico'
import { usePerguntaAoSair } from '@/data/ui/janelas/usePerguntaAoSair'
import { useHistorico } from '../../arrumar/useHistorico'
import type { ConfigDoPainel, CoresDoPainel, PainelTv } from '../../quadro/tipos'
import { paineisGuardados } from '../paineisDoPapel'
import { normalizarPaineisTv, paineisTvParaGravar } from '../paineisTv'

/** O que se edita: os painéis e a aparência, que é a mesma em todos. */
export interface ParedesEmEdicao {
  paineis: readonly PainelTv[]
  cores: CoresDoPainel
}

const comoSeGuarda = ({ paineis, cores }: ParedesEmEdicao) => ({ ...paineisTvParaGravar(paineis), cores })

/** Nada, enquanto não se guardou nenhum painel. */
function comoEstaGuardado(config: ConfigDoPainel | null) {
  // Without stored panels the paineisTv key is left out altogether, and porGuardar relies on its
  // absence.
  const paineis = normalizarPaineisTv(config?.paineisTv)
  const cores = config?.cores ?? {}
  return paineis ? comoSeGuarda({ paineis, cores }) : { cores }
}

/**
 * The role counts only while no panels are stored, when the starting ones are built from the
 * blocks it sees.
 */
const doConfig = (config: ConfigDoPainel | null): ParedesEmEdicao => ({
  paineis: paineisGuardados(config, 'Admin'),
  cores: config?.cores ?? {},
})

export function useEditorDaTv(config: ConfigDoPainel | null) {
  const lido = useMemo(() => doConfig(config), [config])
  const historico = useHistorico<ParedesEmEdicao>(lido)
  // Two forms of one moment: paredes is compared with the history, guardado goes into the save.
  // With nothing stored, the first holds a starting panel and the second only the colours.
  const [base, setBase] = useState(() => ({ paredes: lido, guardado: comoEstaGuardado(config) }))
  const [salvando, setSalvando] = useState(false)
  // Compares content, not references, so undoing back to the base clears the unsaved state.
  const sujo = useMemo(
    () => textoCanonico(historico.atual) !== textoCanonico(base.paredes),
    [historico.atual, base.paredes],
  )
  usePerguntaAoSair({ alterada: sujo, salvando })

  // As an effect event it reads the current sujo, base and config without making the effect below
  // run again on each edit.
  const acompanhar = useEffectEvent((novo: ParedesEmEdicao) => {
    // O que um colega mudou enquanto isto não foi salvo junta-se ao gravar.
    if (sujo || textoCanonico(novo) === textoCanonico(base.paredes)) return
    historico.reiniciar(novo)
    setBase({ paredes: novo, guardado: comoEstaGuardado(config) })
  })
  // A config that arrives during a save is skipped, and salvando is a dependency so that it is
  // looked at again when the save ends.
  useEffect(() => {
    if (!salvando) acompanhar(lido)
  }, [lido, salvando])

  async function salvar(): Promise<void> {
    // Read once, before the wait: this same value becomes the base, so an edit made during the
    // save still counts as unsaved.
    const paredes = historico.ler()
    const agora = comoSeGuarda(paredes)
    setSalvando(true)
    try {
      // If this fails, the base stays as it was, the changes remain unsaved and the error reaches
      // the caller.
      await gravarEdicao('config', 'painel', base.guardado, agora, { ler: comoEstaGuardado, criar: true })
      setBase({ paredes, guardado: agora })
    } finally {
      setSalvando(false)
    }
  }

  return {
    historico,
    sujo,
    salvando,
    /** A tela mostra um painel de partida que ainda não está guardado. */
    porGuardar: !('paineisTv' in base.guardado),
    salvar,
  }
}
