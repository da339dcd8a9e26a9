/*
 * Shows one posto in a drawer, with the people assigned to it on one tab and its movement log on
 * the other. The caller hands over a ready-made row; its lotacoes are paired here with names from
 * the team roster and sorted, while the log has its own query, which runs whichever tab is
 * showing. The session's permissions decide on the footer link, the link to today's agenda, the
 * benefits block and where a click on a person leads. The tab choice is local state, so a newly
 * mounted drawer starts on the current data.
 */
import { limitar, onde, ordenarPor } from '@nuvem/cliente/banco'
import { useMemo, useState } from 'react'
import { useNavigate } from 'react-router'
import { BeneficiosDoPosto } from '@/beneficios/perfis/tela/BeneficiosDoPosto'
import { useQuadroDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import { hoje } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Avatar } from '@/data/ui/pagina/Avatar'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import type { Contrato } from '@/faturamento/tipos'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { linkDoDiaNoPosto } from '../agenda/celulas'
import { periodoNaData, rotuloDoPeriodo } from '../jornada/escalaZerada'
import { nomeNaLotacao } from '../lotar/cadastros'
import { MenuDosPapeisDoPosto } from '../relatorios/MenuDosPapeisDoPosto'
import { useImpressaoDaEscala } from '../relatorios/useImpressaoDaEscala'
import type { Lotacao, Posto } from '../tipos'
import { EfetivoDoPosto } from './EfetivoDoPosto'
import { HistoricoDoPosto } from './HistoricoDoPosto'
import type { LinhaDoPosto } from './listaDePostos'

/**
 * Caps the query, and with it the number in the tab label: a posto with 75 movements shows
 * "Histórico (60)" and lists the 60 latest.
 */
const MOVIMENTOS_A_VISTA = 60

function PessoaDoPosto({ lotacao, nome }: { lotacao: Lotacao; nome: string }) {
  const { role, permissoes, isSuperAdmin } = useAuth()
  const navegar = useNavigate()
  const imprimir = useImpressaoDaEscala()
  const { funcionarioId, tipoJornada, horaEntrada, horaSaida } = lotacao
  // Evaluated for today's date; a falsy result leaves the badge out of the row.
  const zerada = periodoNaData(lotacao.escalaZerada, hoje())
  // Entry 07:00 and exit 19:00 give "07:00–19:00"; without an exit it is "07:00" alone, with no
  // dangling dash. Without an entry the value stays falsy even if there is an exit, and the filter
  // in the JSX then drops it together with its separator.
  const horario = horaEntrada && [horaEntrada, horaSaida].filter(Boolean).join('–')
  // Quem não abre as fichas vê o mês da pessoa no papel da escala.
  const abreAFicha = !!role && podeAbrir(role, 'funcionarios', permissoes, isSuperAdmin)
  // The same flag picks the destination here and the label at the right of the row, so the two
  // must keep using it together. The print branch takes the id of the lotação, not of the
  // employee, and the month as the first seven characters of today: 2026-04-15 gives 2026-04.
  const abrir = () =>
    abreAFicha
      ? navegar(`/app/funcionarios?ficha=${encodeURIComponent(funcionarioId)}&aba=frequencia`)
      : imprimir({ tipo: 'pessoa', alvoId: lotacao.id }, hoje().slice(0, 7))
  return (
    <button
      type="button"
      onClick={abrir}
      className="flex w-full items-center gap-3 rounded-md px-2 py-2 text-left text-sm hover:bg-slate-50"
    >
      <Avatar nome={nome} />
      <span className="min-w-0 flex-1">
        <span className="block truncate font-medium text-slate-900">{nome}</span>
        <span className="block text-xs text-slate-600 tabular-nums">
          {[tipoJornada, horario].filter(Boolean).join(' · ')}
        </span>
        {zerada && (
          <Selo tom="atencao" quebra>
            {rotuloDoPeriodo(zerada)}
          </Selo>
        )}
      </span>
      <span className="font-medium text-marca-700">{abreAFicha ? 'Ficha' : 'Escala do mês'}</span>
    </button>
  )
}

interface Props {
  linha: LinhaDoPosto
  contratos: readonly Contrato[]
  postos: readonly Posto[]
  /**
   * Only handed on to EfetivoDoPosto; the list page sets it when the drawer opens for a posto just
   * created.
   */
  novo: boolean
  aoFechar: () => void
}

/**
 * Nothing from linha is copied into state, so a newer row from the caller changes the drawer while
 * it is open.
 */
export function EquipeDoPosto({ linha, contratos, postos, novo, aoFechar }: Props) {
  const { posto, cliente, lotacoes, conhecido } = linha
  const { ator, role, permissoes, isSuperAdmin } = useAuth()
  const [vista, setVista] = useState<'atual' | 'historico'>('atual')
  const { data: pessoas } = useQuadroDaEquipe()
  // The roster is a dependency because it can arrive after the drawer has opened; the names are
  // then filled in and the order worked out again.
  const equipe = useMemo(() => {
    const porId = mapaPorId(pessoas)
    // The sort runs on the new array that map returns, so the caller's lotacoes keep their order.
    return lotacoes
      .map(lotacao => ({ lotacao, nome: nomeNaLotacao(lotacao, { pessoaDe: id => porId.get(id) }) }))
      .sort((a, b) => compararTexto(a.nome, b.nome))
  }, [pessoas, lotacoes])
  // Newest first, so that the cap cuts off the oldest movements and not the latest. The read can't
  // wait for the history tab to be opened, since the count in that tab's label comes from it.
  const livro = useCollection(
    'postos_movimentos',
    onde('postoId', '==', posto.id),
    ordenarPor('em', 'desc'),
    limitar(MOVIMENTOS_A_VISTA),
  )
  // Becomes the link only for an active posto and a role that may open the agenda. Both places
  // that use it test it first, so otherwise they render nothing.
  const noDia =
    postoAtivo(posto) &&
    podeAbrir(role, 'agenda-escala', permissoes, isSuperAdmin) &&
    linkDoDiaNoPosto(posto.id, hoje())
  // A posto with a contract shows its staffing block only if the row marks it as conhecido; one
  // without a contract shows it regardless. On the history tab the error is tested before the
  // loading state, so a failed read gives the message and not an endless skeleton. In the team
  // list, 'Colaborador' replaces an undefined name but not an empty string.
  return (
    <Gaveta
      aberto
      aoFechar={aoFechar}
      titulo={posto.nome}
      subtitulo={cliente}
      rodape={
        <>
          {podeAbrir(role, 'equipamentos', permissoes, isSuperAdmin) && (
            <LinkDeRota to={`/app/equipamentos?aba=postos&posto=${posto.id}`}>Equipamentos</LinkDeRota>
          )}
          <MenuDosPapeisDoPosto posto={posto} mes={hoje().slice(0, 7)} />
        </>
      }
    >
      <div className="flex flex-col gap-3">
        <div className="flex flex-wrap items-center justify-between gap-x-3 gap-y-1.5">
          <Segmentos
            rotulo="O que ver"
            valor={vista}
            aoMudar={setVista}
            opcoes={{
              atual: 'Dados atuais',
              historico: livro.data.length ? `Histórico (${livro.data.length})` : 'Histórico',
            }}
          />
          {noDia && <LinkDeRota to={noDia}>Hoje neste posto</LinkDeRota>}
        </div>
        {vista === 'atual' ? (
          <>
            {(conhecido || !posto.contratoId) && (
              <EfetivoDoPosto posto={posto} lotacoes={lotacoes} contratos={contratos} postos={postos} novo={novo} />
            )}
            <NotaDoFormulario>
              Quem trabalha neste posto, pelas escalas ativas (as mesmas da frequência, das rondas e do relógio). Para
              mudar, ajuste em Pessoas → Escalas & Turnos.
            </NotaDoFormulario>
            {lotacoes.length === 0 && (
              <NotaDoFormulario>
                Ninguém escalado neste posto ainda.
                {noDia && (
                  <>
                    {' '}
                    <LinkDeRota to={noDia}>Lotar a equipe</LinkDeRota>
                  </>
                )}
              </NotaDoFormulario>
            )}
            <div className="-mx-2">
              {equipe.map(({ lotacao, nome = 'Colaborador' }) => (
                <PessoaDoPosto key={lotacao.id} lotacao={lotacao} nome={nome} />
              ))}
            </div>
            {ator && leColecaoInteira('funcionarios', ator) && <BeneficiosDoPosto posto={posto} lotacoes={lotacoes} />}
          </>
        ) : livro.erro ? (
          <ErroComTentar mensagem={mensagemDeErro(livro.erro, 'ler o histórico')} />
        ) : livro.carregando ? (
          <Esqueleto linhas={5} altura="h-12" />
        ) : (
          <HistoricoDoPosto movimentos={livro.data} />
        )}
      </div>
    </Gaveta>
  )
}
