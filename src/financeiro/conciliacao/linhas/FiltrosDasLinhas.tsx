/*
 * Draws the controls that narrow the list of bank lines: counting cards and a filter bar. Both
 * work on one filtro held by the caller, and neither filters anything itself; they display its
 * fields and report changes. The cards and the segmented control write the same situacao field, so
 * a click on one is reflected in the other.
 */
import { useMemo } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { corDoPonto } from '@/data/ui/avisos/Selo'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { CampoDeFiltro, FiltrosDaLista, ListaDoFiltro } from '@/data/ui/listas/filtros'
import { opcoesDistintas } from '@/data/ui/listas/opcoes'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { type ContagemDasLinhas, resumoDasLinhas, textoDosMotivos } from './contagem'
import { type FiltroDasLinhas, SEM_FILTRO } from './filtro'
import { SITUACOES_NA_TELA } from './pecas'
import type { LinhaNaTela } from './tipos'

interface Props {
  contagem: ContagemDasLinhas
  filtro: FiltroDasLinhas
  /**
   * Mostly called with just the field that changed, such as { texto }, so the caller is expected
   * to keep the remaining fields as they were.
   */
  aoMudar: (mudanca: FiltroDasLinhas) => void
}

export function CartoesDasLinhas({ contagem, filtro, aoMudar }: Props) {
  const { faltam, feitas, total, detalheDasFeitas, porcentagem } = resumoDasLinhas(contagem)
  // Cards appear in this order. The const assertion keeps the first items as literal types, which
  // lets them index SITUACOES_NA_TELA and contagem.porCartao. When there are no reasons to list,
  // the second card falls back to "nada a decidir".
  const cartoes = [
    ['exata', 'um título em aberto com o mesmo valor'],
    ['sugestoes', textoDosMotivos(contagem.motivos) || 'nada a decidir'],
    ['sem', 'crie o lançamento, junte títulos ou ignore'],
  ] as const
  // Clicking a pressed card releases it to 'pendentes', not to 'todas': with 'exata' active, a
  // second click on it shows everything pending. An empty porcentagem also drops its separator
  // from the summary sentence.
  return (
    <>
      <p className="text-sm text-slate-700 tabular-nums">
        <b className="text-base text-slate-900">
          {faltam === 1 ? 'Falta' : 'Faltam'} {faltam}
        </b>{' '}
        de {total} · {feitas} {detalheDasFeitas}
        {porcentagem && ` · ${porcentagem}`}
      </p>
      <div className="grid gap-2 sm:grid-cols-3">
        {cartoes.map(([situacao, apoio]) => (
          <button
            key={situacao}
            type="button"
            aria-pressed={filtro.situacao === situacao}
            onClick={() => aoMudar({ situacao: filtro.situacao === situacao ? 'pendentes' : situacao })}
            className="flex items-center gap-3 rounded-lg border border-slate-200 px-3 py-2 text-left hover:bg-slate-50 aria-pressed:border-marca-500 aria-pressed:bg-marca-50"
          >
            <span className="min-w-0 flex-1">
              <span className="flex items-center gap-1.5 text-sm font-medium text-slate-900">
                <span
                  aria-hidden
                  className={juntarClasses('size-2 rounded-full', corDoPonto[SITUACOES_NA_TELA[situacao].tom])}
                />
                {SITUACOES_NA_TELA[situacao].rotulo}
              </span>
              <span className="block text-xs text-slate-600">{apoio}</span>
            </span>
            <span className="text-xl font-semibold text-slate-900 tabular-nums">{contagem.porCartao[situacao]}</span>
          </button>
        ))}
      </div>
    </>
  )
}

/**
 * The keys are the values written to situacao. The narrower values used by the cards have no
 * segment of their own.
 */
const SITUACOES = { pendentes: 'Faltam', feitas: 'Feitas', todas: 'Todas' }

const LADOS = { entradas: 'Entradas', saidas: 'Saídas' }

/**
 * linhas provides the total and the category options, while mostrando arrives already counted,
 * since the filter is not applied here.
 */
export function FiltrosDasLinhas(
  props: Omit<Props, 'contagem'> & { linhas: readonly LinhaNaTela[]; mostrando: number },
) {
  const { linhas, mostrando, filtro, aoMudar: mudar } = props
  // Taking situacao and texto out leaves in outros the fields that sit behind the extra filters,
  // so a typed search or a chosen status alone does not flag those as in use. A missing situacao
  // is treated as 'todas'.
  const { situacao = 'todas', texto, ...outros } = filtro
  // Options are drawn from the suggestions on the lines themselves, so the user is not offered
  // categories that no line here suggests.
  const categorias = useMemo(
    () =>
      opcoesDistintas(
        linhas,
        linha => linha.categoriaSugeridaId,
        (_, linha) => linha.categoriaSugerida?.nome,
      ),
    [linhas],
  )
  // Clearing spreads SEM_FILTRO and then puts situacao back, so someone looking at 'feitas' stays
  // there while the other filters reset. A zero amount is stored as undefined, meaning no limit.
  // For card values such as 'exata' the segmented control shows "Faltam", as those are subsets of
  // the pending lines.
  return (
    <FiltrosDaLista
      busca={
        <CaixaDeBusca valor={texto ?? ''} aoMudar={texto => mudar({ texto })} placeholder="Descrição, valor ou data" />
      }
      mostrando={mostrando}
      total={linhas.length}
      nomeDoItem={['linha', 'linhas']}
      maisEmUso={Object.values(outros).some(Boolean)}
      aoLimpar={() => mudar({ ...SEM_FILTRO, situacao })}
      mais={
        <>
          <ListaDoFiltro
            rotulo="Lado"
            todos="Os dois"
            opcoes={LADOS}
            valor={filtro.lado ?? ''}
            aoMudar={lado => mudar({ lado })}
          />
          <CampoDeFiltro nome="Favorecido ou documento">
            <CampoTexto value={filtro.favorecido ?? ''} aoMudar={favorecido => mudar({ favorecido })} />
          </CampoDeFiltro>
          <CampoDeFiltro nome="Valor mínimo">
            <CampoDinheiro
              valueCents={filtro.minCentavos}
              aoMudar={valor => mudar({ minCentavos: valor || undefined })}
            />
          </CampoDeFiltro>
          <CampoDeFiltro nome="Valor máximo">
            <CampoDinheiro
              valueCents={filtro.maxCentavos}
              aoMudar={valor => mudar({ maxCentavos: valor || undefined })}
            />
          </CampoDeFiltro>
          <CampoDeFiltro nome="De">
            <CampoData value={filtro.de ?? ''} aoCompletar={de => mudar({ de })} />
          </CampoDeFiltro>
          <CampoDeFiltro nome="Até">
            <CampoData value={filtro.ate ?? ''} aoCompletar={ate => mudar({ ate })} />
          </CampoDeFiltro>
          <ListaDoFiltro
            rotulo="Categoria sugerida"
            todos="Todas"
            opcoes={categorias}
            valor={filtro.categoriaId ?? ''}
            aoMudar={categoriaId => mudar({ categoriaId })}
          />
        </>
      }
    >
      <div className="col-span-2">
        <Segmentos
          rotulo="Situação das linhas"
          valor={situacao === 'feitas' || situacao === 'todas' ? situacao : 'pendentes'}
          opcoes={SITUACOES}
          aoMudar={nova => mudar({ situacao: nova })}
        />
      </div>
    </FiltrosDaLista>
  )
}
