/*
 * Shows the personnel department's legal deadlines and lets the user recheck them. The hook
 * supplies one response with the deadlines, the day they were counted on and the gaps; the list
 * component narrows it by company, then type, then situation and search text, and draws one linked
 * row per remaining deadline. Distances are measured from the day in the response, not from the
 * browser's clock, so rows and subtitle stay consistent with the check that produced them. Filter
 * state lives in the screen-filter hook and is shared by the indicator cards, the search box and
 * the type selector.
 */
import { CalendarCheck, ChevronRight, RefreshCw } from 'lucide-react'
import { useMemo } from 'react'
import { type Dia, diasEntre } from '@/data/calendario/dias'
import { diaBr, quantidadeComNome } from '@/data/calendario/textos'
import { juntarClasses, normalizarTexto } from '@/data/texto/basico'
import { AlertaRecolhivel } from '@/data/ui/avisos/AlertaRecolhivel'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { IconeDeGravidade } from '@/data/ui/avisos/gravidade'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { Pagina, Painel, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useEmpresa } from '@/sessao/empresa'
import {
  contarPrazosPorTipo,
  type LacunaDosPrazos,
  type PrazoDoDp,
  type RespostaDosPrazos,
  rotaDoPrazo,
  rotuloDoPrazo,
} from './tiposDePrazo'
import { usePrazosDoDp } from './usePrazosDoDp'

/**
 * Turns the signed day difference into words: with hoje at 2026-03-10, a deadline on 2026-03-13
 * gives 3 and "em 3 dias", while 2026-03-09 gives -1 and "há 1 dia".
 */
function distancia(venceEm: Dia, hoje: Dia): string {
  // A difference that cannot be computed falls back to 0 and therefore reads as "hoje".
  const dias = diasEntre(hoje, venceEm) ?? 0
  if (dias === 0) return 'hoje'
  const quantos = quantidadeComNome(Math.abs(dias), 'dia', 'dias')
  // The sign only picks the wording, because quantos was already built from the absolute value.
  return dias < 0 ? `há ${quantos}` : `em ${quantos}`
}

/**
 * The whole row is the link, so nothing clickable should be nested in it. Icon and colour follow
 * situacao, while the distance is worked out again from the two dates; both agree as long as hoje
 * is the day that situacao was decided with.
 */
const LinhaDoPrazo = ({ prazo, hoje }: { prazo: PrazoDoDp; hoje: Dia }) => {
  const vencido = prazo.situacao === 'vencido'
  return (
    <LinkDeRota
      to={rotaDoPrazo(prazo)}
      className="flex items-start gap-3 border-b border-slate-100 px-4 py-2.5 text-sm hover:bg-slate-50 focus-visible:-outline-offset-2"
    >
      <IconeDeGravidade gravidade={vencido ? 'impede' : 'atencao'} className="mt-0.5" />
      <span className="min-w-0 flex-1">
        <span className="flex flex-wrap gap-x-2">
          <span className="font-medium text-slate-900">{prazo.sobre}</span>
          <span className="text-slate-600">{rotuloDoPrazo(prazo.tipo)}</span>
        </span>
        <span className="mt-0.5 block text-slate-600">{prazo.frase}</span>
      </span>
      <span className="shrink-0 text-right tabular-nums">
        <span className={juntarClasses('block font-medium', vencido ? 'text-red-700' : 'text-slate-900')}>
          {distancia(prazo.venceEm, hoje)}
        </span>
        <span className="block text-xs text-slate-600">{diaBr(prazo.venceEm)}</span>
      </span>
      <ChevronRight aria-hidden size={16} className="mt-0.5 shrink-0 text-slate-400 max-sm:hidden" />
    </LinkDeRota>
  )
}

/**
 * With no gaps the expression is false, which React renders as nothing, so the caller needs no
 * check of its own.
 */
const Lacunas = ({ lacunas }: { lacunas: readonly LacunaDosPrazos[] }) =>
  lacunas.length > 0 && (
    <AlertaRecolhivel
      titulo="O que esta conta não alcança"
      resumo={`${quantidadeComNome(lacunas.length, 'ponto', 'pontos')} sem o que é preciso para conferir o prazo.`}
    >
      <ul className="flex flex-col gap-1.5">
        {lacunas.map(({ chave, frase, ondeResolver }) => (
          <li key={chave}>
            {frase} <span className="text-slate-600">— resolve-se em {ondeResolver}</span>
          </li>
        ))}
      </ul>
    </AlertaRecolhivel>
  )

/**
 * Kept as a constant element because it depends on no props or state.
 */
const TUDO_EM_DIA = (
  <Painel>
    <Vazio
      icone={<CalendarCheck aria-hidden />}
      titulo="Nenhum prazo vencido nem vencendo"
      dica="Férias, experiências, exames e acertos de contas aparecem aqui antes de vencer."
    />
  </Painel>
)

/**
 * Serves both as the starting value and as what the clear action writes back, so a new filter has
 * to be added here to be cleared too. An empty value means that filter lets everything through.
 */
const SEM_FILTROS = { busca: '', tipo: '', situacao: '' }

/**
 * Narrows in three steps, and each number on screen reads a chosen step: type options and total
 * use daEmpresa, indicators use doTipo, the rows use mostrados. The gaps are not narrowed by
 * company or filters. The row key joins type, person, date and phrase, since one person can hold
 * several deadlines of the same type.
 */
function ListaDosPrazos({ resposta: { prazos, hoje, lacunas } }: { resposta: RespostaDosPrazos }) {
  const { pertenceEmpresa } = useEmpresa()
  const [{ busca, tipo, situacao }, filtrar] = useFiltrosDaTela(SEM_FILTROS)

  const daEmpresa = useMemo(() => prazos.filter(p => pertenceEmpresa(p.empresaId)), [prazos, pertenceEmpresa])
  const doTipo = useMemo(() => daEmpresa.filter(p => !tipo || p.tipo === tipo), [daEmpresa, tipo])
  // Situation and search come last so that the indicators, which count doTipo, do not change when
  // either one is used.
  const mostrados = useMemo(() => {
    const procurado = normalizarTexto(busca).trim()
    // Both sides go through normalizarTexto so they are compared in the same form. An empty search
    // matches every row, since any string includes the empty string.
    return doTipo.filter(p => (!situacao || p.situacao === situacao) && normalizarTexto(p.sobre).includes(procurado))
  }, [doTipo, situacao, busca])

  // Builds one card that is both a counter and a switch; ativo marks the situation currently
  // filtered.
  const indicador = (qual: PrazoDoDp['situacao'], rotulo: string, tom: 'grave' | 'atencao') => ({
    rotulo,
    valor: doTipo.filter(p => p.situacao === qual).length.toLocaleString('pt-BR'),
    tom,
    ativo: situacao === qual,
    // Clicking the active card removes the filter, and clicking the other card replaces it, so at
    // most one situation is selected.
    aoClicar: () => filtrar({ situacao: situacao === qual ? '' : qual }),
  })

  // Urgent gaps go above everything, even when the company has no deadlines, because an empty list
  // would otherwise read as all being in order. The remaining gaps go to the collapsible block at
  // the end.
  return (
    <>
      {lacunas
        .filter(({ urgente }) => urgente)
        .map(({ chave, frase }) => (
          <Aviso key={chave} gravidade="impede">
            {frase}
          </Aviso>
        ))}
      {daEmpresa.length === 0 ? (
        TUDO_EM_DIA
      ) : (
        <>
          <Indicadores
            itens={[indicador('vencido', 'Vencidos', 'grave'), indicador('vencendo', 'Vencendo', 'atencao')]}
          />
          <FiltrosDaLista
            busca={
              <CaixaDeBusca
                valor={busca}
                aoMudar={texto => filtrar({ busca: texto })}
                placeholder="Buscar pelo nome…"
              />
            }
            filtros={[
              {
                rotulo: 'Prazo',
                ordenar: false,
                valor: tipo,
                // The options are counted over daEmpresa rather than doTipo; otherwise picking one
                // type would make the others vanish from the selector.
                aoMudar: valor => filtrar({ tipo: valor }),
                opcoes: contarPrazosPorTipo(daEmpresa).map(({ tipo, rotulo, n }) => ({
                  id: tipo,
                  nome: `${rotulo} (${n.toLocaleString('pt-BR')})`,
                })),
              },
            ]}
            mostrando={mostrados.length}
            total={daEmpresa.length}
            nomeDoItem={['prazo', 'prazos']}
            extraAtivo={situacao !== ''}
            aoLimpar={() => filtrar(SEM_FILTROS)}
          />
          <Painel className="overflow-hidden">
            {mostrados.length === 0 ? (
              <Vazio titulo="Nenhum prazo com estes filtros" />
            ) : (
              <ListaLonga
                itens={mostrados}
                idDe={p => `${p.tipo} ${p.pessoaId ?? p.sobre} ${p.venceEm} ${p.frase}`}
                alturaDoItem={64}
              >
                {prazo => <LinhaDoPrazo prazo={prazo} hoje={hoje} />}
              </ListaLonga>
            )}
          </Painel>
        </>
      )}
      <Lacunas lacunas={lacunas.filter(({ urgente }) => !urgente)} />
    </>
  )
}

/** Os prazos legais do departamento pessoal, cada um com o caminho até onde se resolve. */
export function PrazosDpPage() {
  // resposta and erro can both be set: then the earlier list stays on screen under an alert. An
  // error without a response shows the retry box instead, and the skeleton appears only while
  // neither exists.
  const { resposta, erro, conferindo, conferir } = usePrazosDoDp()
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Prazos do DP"
        subtitulo={
          resposta
            ? `O que venceu e o que vence logo, contado em ${diaBr(resposta.hoje)}.`
            : 'O que venceu e o que vence logo.'
        }
        acoes={
          <Botao
            variante="secundario"
            disabled={conferindo}
            icone={<RefreshCw aria-hidden size={16} className={conferindo ? 'animate-spin' : undefined} />}
            onClick={() => void conferir()}
          >
            {conferindo ? 'Conferindo…' : 'Conferir de novo'}
          </Botao>
        }
      />
      {erro && resposta && (
        <Aviso gravidade="impede" papel="alert">
          {erro} A lista abaixo é a da conferência anterior.
        </Aviso>
      )}
      {resposta ? (
        <ListaDosPrazos resposta={resposta} />
      ) : erro ? (
        <ErroComTentar mensagem={erro} aoTentar={() => void conferir()} />
      ) : (
        <Esqueleto linhas={8} altura="h-14" />
      )}
    </Pagina>
  )
}
