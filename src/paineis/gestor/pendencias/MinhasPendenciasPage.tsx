/*
 * Shows a person the charges addressed to them, open or closed, and, to those allowed, the reports
 * of the sectors. The chosen view decides which query runs; the results then pass through sector
 * and search before they become cards. Open charges on display are marked as read in passing, and
 * each answer given on a card comes back to agir, which writes it and reports the outcome. The
 * Admin also sees a summary of who else has open charges.
 */
import { onde } from '@nuvem/cliente/banco'
import { BellRing, FileText } from 'lucide-react'
import { useEffect, useMemo, useRef } from 'react'
import { diaNoFuso } from '@/data/calendario/fuso'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { PeriodoRapido, usePeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { periodoValido } from '@/data/ui/listas/periodo'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { temPapel } from '@/sessao/permissoes/ator'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import { compararGravidade, contarAbertasPorPessoa, estaViva, resumoDasPessoas, SITUACOES_VIVAS } from '../cobranca'
import { marcarCobrancaLida } from '../gravarNaCobranca'
import { setoresQuePodeLer } from '../quemGrava'
import { SETORES } from '../setores'
import type { CobrancaDoGestor } from '../tipos'
import { type Agir, CartaoDaCobranca } from './CartaoDaCobranca'
import { CartaoDoRelatorio } from './CartaoDoRelatorio'

/**
 * Compared as text it comes after any date of a four-digit year below it, so with an invalid
 * period the query for the closed ones finds nothing.
 */
const NUNCA = '9999'

const ABERTAS = { valor: 'abertas', rotulo: 'Abertas' } as const
const FECHADAS = { valor: 'fechadas', rotulo: 'Fechadas' } as const
const RELATORIOS = { valor: 'relatorios', rotulo: 'Relatórios' } as const

/** A que se abre nesta tela fica lida; uma vez só, ainda que a gravação demore. */
function useMarcarLidas(cobrancas: readonly CobrancaDoGestor[]) {
  // A ref, because it must outlive each render without causing another one.
  const marcadas = useRef(new Set<string>())
  useEffect(() => {
    for (const { id, lidoEm, situacao } of cobrancas) {
      if (lidoEm || situacao !== 'aberta' || marcadas.current.has(id)) continue
      // Noted before the write, not after: the effect runs again with each new list, and lidoEm
      // may still be missing from it.
      marcadas.current.add(id)
      // Sem a marca, a cobrança é a mesma: na próxima visita tenta-se outra vez.
      marcarCobrancaLida(id).catch(() => {})
    }
  }, [cobrancas])
}

/** Para o Admin: com quem estão as outras. */
function ComOsOutros({ setor, uid }: { setor: string; uid: string }) {
  // Reads the open charges of everyone, so this component is mounted only for the Admin, in the
  // open view.
  const abertas = useCollection('gestor_cobrancas', onde('situacao', '==', 'aberta'))
  const { data: perfis } = useCollection<PerfilDeUsuario & { id: string }>('usuarios')
  const contagens = useMemo(() => {
    // A profile with an empty name still counts as known; a uid with no profile at all is summed
    // up as a removed user.
    const nomes = new Map(perfis.map(({ id, nome }) => [id, nome || 'sem nome']))
    return contarAbertasPorPessoa(abertas.data, nomes, { setor, excetoUid: uid })
  }, [abertas.data, perfis, setor, uid])
  // Until the profiles arrive each uid would pass for a removed user, hence the wait for both
  // lists.
  if (!contagens.length || !perfis.length) return null
  return <p className="text-sm text-slate-600">Abertas com outras pessoas: {resumoDasPessoas(contagens)}.</p>
}

export function MinhasPendenciasPage() {
  const { uid, ator } = useAuth()
  const notify = useToast()
  // The Admin sees the reports tab without further test; others need at least one sector they may
  // read.
  const leRelatorios = !!ator && (temPapel(ator, 'Admin') || setoresQuePodeLer(ator).length > 0)
  const vistas = leRelatorios ? [ABERTAS, FECHADAS, RELATORIOS] : [ABERTAS, FECHADAS]
  const [vista, mudarVista] = useVistaDaTela('ver', vistas)
  const [{ busca, setor }, filtrar] = useFiltrosDaTela({ busca: '', setor: '' })
  const [periodo, mudarPeriodo] = usePeriodoRapido(30)
  const valido = periodoValido(periodo)

  // As fechadas juntam-se ano após ano: só vêm as do período.
  const minhas = useCollection(
    'gestor_cobrancas',
    onde('destinatarioUid', '==', uid ?? '-'),
    vista === 'fechadas'
      ? onde('atualizadaEm', '>=', valido ? periodo.de : NUNCA)
      : onde('situacao', 'in', [...SITUACOES_VIVAS]),
  )
  // Hooks cannot be called under a condition, so outside the reports view, or with an invalid
  // period, the query points to semColecao.
  const relatorios = useCollection(
    vista === 'relatorios' && valido ? 'gestor_relatorios' : semColecao,
    onde('dia', '>=', periodo.de),
    onde('dia', '<=', periodo.ate),
  )
  useMarcarLidas(minhas.data)

  const abertas = minhas.data.filter(estaViva)
  // Open ones come before the other live ones, then by gravity, then the longest waiting first.
  // toSorted leaves the array from the hook untouched; in the other branch filter has already made
  // a copy before sort.
  const daVista =
    vista === 'abertas'
      ? abertas.toSorted(
          (a, b) =>
            Number(a.situacao !== 'aberta') - Number(b.situacao !== 'aberta') ||
            compararGravidade(a, b) ||
            b.diasEmAberto - a.diasEmAberto,
        )
      : minhas.data
          .filter(cobranca => {
            const dia = diaNoFuso(cobranca.atualizadaEm)
            // The query sets only a lower bound on atualizadaEm and does not look at the
            // situation, so the end of the period and the exclusion of live charges are settled
            // here, by the day diaNoFuso gives.
            return !estaViva(cobranca) && valido && dia >= periodo.de && dia <= periodo.ate
          })
          .sort((a, b) => (a.atualizadaEm < b.atualizadaEm ? 1 : -1))
  const mostradas = buscarEOrdenar(
    daVista.filter(cobranca => !setor || cobranca.setor === setor),
    busca,
    ({ rotulo }) => rotulo,
    {
      // The phrase and the text of each item are searched too, so a name inside an item finds its
      // charge. With no search text the order set above is kept.
      extraDe: ({ frase, itens }) => [frase, ...(itens ?? []).map(({ texto }) => texto)].join(' '),
      manterOrdemSemBusca: true,
    },
  )
  const escritos = relatorios.data
    .filter(relatorio => !setor || relatorio.setor === setor)
    .sort((a, b) => (a.em < b.em ? 1 : -1))

  // Cada resposta segue sozinha: com pouco sinal, a seguinte não espera por esta, nem se perde.
  const agir: Agir = (operacao, mensagem) =>
    void operacao().then(
      () => notify(mensagem),
      erro => notify(mensagemDeErro(erro, 'guardar a sua resposta'), 'error'),
    )

  // Loading and error follow only the query of the current view; a failure in one does not hide
  // the other.
  const leitura = vista === 'relatorios' ? relatorios : minhas
  // The period does not count as a filter: an empty closed view then says that nothing closed in
  // the period.
  const filtrado = !!setor || !!busca
  return (
    <Pagina>
      <TituloDaPagina subtitulo="O que o Gestor achou nos registros e espera por você. Fecha sozinho quando estiver resolvido." />
      <Segmentos rotulo="O que ver" valor={vista} opcoes={vistas} aoMudar={mudarVista} />
      <FiltrosDaLista
        periodo={vista !== 'abertas' && <PeriodoRapido valor={periodo} aoMudar={mudarPeriodo} />}
        busca={
          vista !== 'relatorios' && (
            <CaixaDeBusca
              valor={busca}
              aoMudar={texto => filtrar({ busca: texto })}
              placeholder="Buscar nas pendências…"
            />
          )
        }
        filtros={[
          {
            rotulo: 'Setor',
            valor: setor,
            opcoes: SETORES,
            ordenar: false,
            aoMudar: novo => filtrar({ setor: novo }),
          },
        ]}
      />
      {vista === 'abertas' && ator && temPapel(ator, 'Admin') && <ComOsOutros setor={setor} uid={uid ?? ''} />}
      {leitura.erro && <ErroComTentar mensagem={mensagemDeErro(leitura.erro, 'ler as pendências')} />}
      {leitura.carregando && <Esqueleto linhas={3} altura="h-32" />}
      {!leitura.carregando && !leitura.erro && vista !== 'relatorios' && (
        <>
          <ul className="flex flex-col gap-3">
            {mostradas.map(cobranca => (
              <CartaoDaCobranca
                key={cobranca.id}
                cobranca={cobranca}
                agir={agir}
                somenteLeitura={vista === 'fechadas'}
              />
            ))}
          </ul>
          {!mostradas.length && (
            <Vazio
              icone={<BellRing />}
              titulo={
                filtrado
                  ? 'Nenhuma pendência com estes filtros'
                  : vista === 'abertas'
                    ? 'Nada espera por você'
                    : 'Nada se fechou neste período'
              }
              dica={!filtrado && vista === 'abertas' && 'Quando o Gestor achar alguma coisa sua, o sino no alto avisa.'}
            />
          )}
        </>
      )}
      {!leitura.carregando && !leitura.erro && vista === 'relatorios' && (
        <>
          {escritos.map(relatorio => (
            <CartaoDoRelatorio key={relatorio.id} relatorio={relatorio} />
          ))}
          {!escritos.length && (
            <Vazio
              icone={<FileText />}
              titulo="Nenhum relatório neste período"
              dica="O Admin liga cada setor em Gestor com IA, e diz quem lê o relatório dele."
            />
          )}
        </>
      )}
    </Pagina>
  )
}
