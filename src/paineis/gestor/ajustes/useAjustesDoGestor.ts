/*
 * Joins two live settings documents into one draft that the tabs edit and a single action saves.
 * Data comes in through the normalizers, goes to the draft hook, and is written back by comparing
 * the draft with the values it had on opening.
 */
import { useMemo } from 'react'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { juntarLeituras } from '@/data/leituras/estado'
import { useDoc } from '@/data/leituras/ganchos'
import { useRascunhoAoVivo } from '@/data/ui/formulario/useRascunhoAoVivo'
import { porSetor, type SetorDoGestor } from '../setores'
import {
  type ConfigDoSetorDoGestor,
  type ConfigPrivadaDoGestor,
  DOCUMENTO_DO_GESTOR,
  DOCUMENTO_PRIVADO_DO_GESTOR,
  normalizarConfigDoSetor,
  normalizarConfigPrivada,
} from './configDoGestor'

export interface AjustesDoGestor {
  setores: Record<SetorDoGestor, ConfigDoSetorDoGestor>
  privada: ConfigPrivadaDoGestor
}

type Guardado = { id: string } & Record<string, unknown>

const lerSetores = (guardado: Record<string, unknown> | null | undefined) =>
  porSetor(setor => normalizarConfigDoSetor(guardado?.[setor], setor))

/** Os dois documentos do Gestor, num rascunho só: as abas mudam partes dele, e um "Salvar" grava o que mudou. */
export function useAjustesDoGestor() {
  const daRodada = useDoc<Guardado>('config', DOCUMENTO_DO_GESTOR)
  const reservado = useDoc<Guardado>('config', DOCUMENTO_PRIVADO_DO_GESTOR)
  // Memoized so the draft hook gets a new object only when one of the documents changes, not on
  // every render.
  const guardado = useMemo(
    (): AjustesDoGestor => ({
      setores: lerSetores(daRodada.data),
      privada: normalizarConfigPrivada(reservado.data),
    }),
    [daRodada.data, reservado.data],
  )
  const { form, aoAbrir, alterado, mudar, descartar } = useRascunhoAoVivo(guardado)
  return {
    guardado,
    form,
    alterado,
    descartar,
    ...juntarLeituras(daRodada, reservado),
    // Copies the other sectors and the sector's other fields around the change, because the draft
    // holds the sectors as one value. Passing only { tom: 'cordial' } for dp leaves the rest of dp
    // and the other sectors as they were.
    mudarSetor: (setor: SetorDoGestor, mudanca: Partial<ConfigDoSetorDoGestor>) =>
      mudar({ setores: { ...form.setores, [setor]: { ...form.setores[setor], ...mudanca } } }),
    mudarPriv: (mudanca: Partial<ConfigPrivadaDoGestor>) => mudar({ privada: { ...form.privada, ...mudanca } }),
    async salvar(): Promise<string> {
      await Promise.all([
        gravarEdicao('config', DOCUMENTO_DO_GESTOR, aoAbrir.setores, form.setores, { criar: true, ler: lerSetores }),
        gravarEdicao('config', DOCUMENTO_PRIVADO_DO_GESTOR, aoAbrir.privada, form.privada, {
          criar: true,
          ler: normalizarConfigPrivada,
        }),
      ])
      // Reached only after both writes succeed. If either rejects, the draft is kept and the error
      // goes to the caller.
      descartar()
      return 'Gestor salvo — vale a partir da próxima rodada.'
    },
  }
}

export type MudarPriv = ReturnType<typeof useAjustesDoGestor>['mudarPriv']
