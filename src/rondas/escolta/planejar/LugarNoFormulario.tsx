/*
 * Edits one place of the route, with its name, address and coordinates, in a card that can open a
 * map. Values come from lugar and each change leaves as a partial patch through aoMudar; the only
 * local state is whether the map is open. Text and coordinates are independent, so a place may
 * have an address and still lack its mark on the map.
 */
import { lazy, type ReactNode, Suspense, useState } from 'react'
import { Selo } from '@/data/ui/avisos/Selo'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoRemover, CartaoDeLinha } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import type { LugarDaEscolta } from '../tipos'

/**
 * lazy expects a module with a default export, so the named one is wrapped. The code is fetched
 * when the map is first opened, because the component is rendered only then.
 */
const MapaCerca = lazy(() => import('@/escalas/cerca/MapaCerca').then(({ MapaCerca }) => ({ default: MapaCerca })))

/**
 * Only gives the map a radius to work with. The handler keeps just lat and lng, so this number
 * does not reach the form or a checkpoint's own raioM.
 */
const RAIO_NO_MAPA_M = 100

interface Props {
  rotulo: string
  lugar: LugarDaEscolta
  aoMudar: (mudanca: Partial<LugarDaEscolta>) => void
  /** Só dos pontos de controle. */
  aoTirar?: () => void
  /**
   * Extra fields placed in the same grid, after the address; the checkpoints use it for their
   * radius and travel time.
   */
  children?: ReactNode
}

export function LugarNoFormulario({ rotulo, lugar, aoMudar, aoTirar, children }: Props) {
  const [mapaAberto, setMapaAberto] = useState(false)
  const { nome, endereco, lat, lng } = lugar
  // Compares with null instead of testing truthiness, because 0 is a valid coordinate: lat 0 with
  // lng -50 counts as marked.
  const marcado = lat !== null && lng !== null
  // When the map reports no fence, both coordinates return to null together and the badge asks for
  // the mark again. An address found on the map replaces the typed one only if it has text.
  return (
    <CartaoDeLinha
      titulo={rotulo}
      acoes={
        <>
          <Selo discreto tom={marcado ? 'ok' : 'atencao'}>
            {marcado ? 'no mapa' : 'falta marcar no mapa'}
          </Selo>
          {aoTirar && <BotaoRemover aria-label={`Remover ${rotulo}`} onClick={aoTirar} />}
        </>
      }
    >
      <GradeDoFormulario>
        <CampoForm label="Nome (ex.: Centro de distribuição)">
          <CampoTexto maxLength={200} value={nome} aoMudar={novo => aoMudar({ nome: novo })} />
        </CampoForm>
        <CampoForm label="Endereço">
          <CampoTexto maxLength={300} value={endereco} aoMudar={novo => aoMudar({ endereco: novo })} />
        </CampoForm>
        {children}
      </GradeDoFormulario>
      <Botao
        variante="escritorio"
        className="self-start"
        aria-expanded={mapaAberto}
        onClick={() => setMapaAberto(!mapaAberto)}
      >
        {mapaAberto ? 'Fechar o mapa' : marcado ? 'Ajustar no mapa' : 'Marcar no mapa'}
      </Botao>
      {mapaAberto && (
        <Suspense fallback={<p className="text-sm text-slate-600">Abrindo o mapa…</p>}>
          <MapaCerca
            soLugar
            altura={280}
            sugestao={endereco}
            cerca={marcado ? { lat, lng, raioM: RAIO_NO_MAPA_M, bloquearFora: false } : null}
            aoMudar={cerca => aoMudar({ lat: cerca?.lat ?? null, lng: cerca?.lng ?? null })}
            aoAcharEndereco={({ formatado }) => formatado && aoMudar({ endereco: formatado })}
          />
        </Suspense>
      )}
    </CartaoDeLinha>
  )
}
