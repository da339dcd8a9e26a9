/*
 * Shows an event's timeline in a window, with a filter by team and a search, and prints what is on
 * screen. Steps kept in the event are merged with the audit log, which is queried only for
 * administrators. The merged list is filtered once, and that same result feeds both the list and
 * the paper. Printing also depends on the issuing company, so it goes through a hook that waits
 * for the readings.
 */
import { onde } from '@nuvem/cliente/banco'
import { Globe, type LucideIcon, Monitor, Printer, Smartphone, UserCog } from 'lucide-react'
import { useState } from 'react'
import { useImpressaoDepoisDeLer } from '@/comunicacao/publicados/useImpressaoDepoisDeLer'
import { dataHoraBr } from '@/data/calendario/textos'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { Janela } from '@/data/ui/janelas/Janela'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { temPapel } from '@/sessao/permissoes/ator'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { nomeDoEvento } from '../agenda/alertas'
import type { PropsDoGesto } from '../agenda/gestos'
import { linhaDoTempoDoEvento, type PassoDaLinhaDoTempo } from '../noite/historicoDoEvento'
import { useEmissoraDosEventos } from '../noite/useEmissoraDosEventos'
import { type FiltroDoHistorico, noRecorte, ORIGENS, papelDoHistorico } from './papelDoHistorico'

/**
 * The type asks for an icon for each possible origin, so adding an origin to the timeline won't
 * compile until it has one here.
 */
const ICONES: Readonly<Record<PassoDaLinhaDoTempo['onde'], LucideIcon>> = {
  aplicativo: Smartphone,
  computador: Monitor,
  link: Globe,
  central: UserCog,
}
const RECORTES = { tudo: 'Tudo', equipe: 'Só a equipe' }
/**
 * Limits the screen only; the printed paper carries all the details of each step.
 */
const DETALHES_A_VISTA = 30

export function JanelaDoHistorico({ evento, aoFechar }: PropsDoGesto) {
  const { ator } = useAuth()
  const identidade = useIdentidadeVisual()
  const abrirPapelLido = useImpressaoDepoisDeLer()
  const { emissora, carregando: lendoAEmissora } = useEmissoraDosEventos()
  const [filtro, setFiltro] = useState<FiltroDoHistorico>({ so: 'tudo', busca: '' })
  // Others get the placeholder collection, so no query on `logs` is made for them. The flag also
  // travels to the paper, whose closing note says whether the audit trail is included.
  const comTrilha = !!ator && temPapel(ator, 'Admin')
  const { data: registros, ...daTrilha } = useColecaoConferida(
    comTrilha ? 'logs' : semColecao,
    onde('docId', '==', evento.id),
  )
  // The query matches on document id alone, and `logs` covers more than one collection, so entries
  // about others are dropped here before the merge.
  const todas = linhaDoTempoDoEvento(
    evento,
    registros.filter(({ colecao }) => colecao === 'eventos' || colecao === 'eventos_valores'),
  )
  // Filtering comes after the merge, so team and search rules apply equally to steps from the
  // event and from the log.
  const linhas = todas.filter(noRecorte(filtro))
  // Antes disso, o papel diria que junta a trilha, sem a ter.
  const montarPapel = useDepoisDeLer(estadoDasLeituras(daTrilha, { carregando: lendoAEmissora }), () =>
    papelDoHistorico({
      evento,
      linhas,
      filtro,
      comTrilha,
      layout: identidade,
      empresa: emissora,
      emitidoPor: ator?.nome,
    }),
  )
  return (
    <Janela
      open
      size="lg"
      title="Histórico do evento"
      subtitulo={nomeDoEvento(evento)}
      aoFechar={aoFechar}
      sair="Fechar"
      principal={{
        rotulo: 'Imprimir',
        variante: 'secundario',
        icone: <Printer aria-hidden size={16} />,
        // Passes the function and not a finished paper; `papelDoHistorico` isn't called on each
        // render.
        aoClicar: () => void abrirPapelLido(montarPapel, 'o histórico'),
      }}
    >
      <div className="mb-3 flex flex-wrap items-center gap-3" data-sem-aviso>
        <Segmentos
          rotulo="O que mostrar"
          opcoes={RECORTES}
          valor={filtro.so}
          aoMudar={so => setFiltro({ ...filtro, so })}
        />
        <CaixaDeBusca
          valor={filtro.busca}
          aoMudar={busca => setFiltro({ ...filtro, busca })}
          placeholder="Buscar pessoa ou ação…"
          className="min-w-48 flex-1"
        />
      </div>
      {!linhas.length && (
        <MensagemVazia
          message="Nada registrado neste recorte."
          aoLimpar={filtro.busca ? () => setFiltro({ ...filtro, busca: '' }) : undefined}
        />
      )}
      <ol className="divide-y divide-slate-100 text-sm">
        {linhas.map((linha, i) => (
          <ItemDoHistorico key={i} linha={linha} />
        ))}
      </ol>
    </Janela>
  )
}

/**
 * Steps carry no id, hence the index keys in both lists. With 35 details, 30 are listed and the
 * last item says "e mais 5"; with 30 or fewer, `resto` is zero or negative and that item is left
 * out. A step without a readable time or author still appears, with a phrase in its place.
 */
function ItemDoHistorico({ linha: { em, quem, onde: origem, texto, detalhes = [] } }: { linha: PassoDaLinhaDoTempo }) {
  const Icone = ICONES[origem]
  const resto = detalhes.length - DETALHES_A_VISTA
  return (
    <li data-linha-historico={origem} className="py-2.5">
      <p className="flex flex-wrap items-center gap-x-2 text-xs text-slate-600 tabular-nums">
        {dataHoraBr(em) || 'sem hora'}
        <span className="inline-flex items-center gap-1">
          <Icone aria-hidden size={12} />
          {ORIGENS[origem]}
        </span>
      </p>
      <p className="text-slate-800">
        <b>{quem || 'não registrado'}</b> {texto}
      </p>
      {detalhes.length > 0 && (
        <ul className="mt-1 text-slate-600">
          {detalhes.slice(0, DETALHES_A_VISTA).map((detalhe, i) => (
            <li key={i}>• {detalhe}</li>
          ))}
          {resto > 0 && <li>… e mais {resto}</li>}
        </ul>
      )}
    </li>
  )
}
