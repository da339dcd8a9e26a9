/*
 * Renders the schedule page, whose state lives in the URL: the search parameters plus today's date
 * give the state, the state picks the period that useAgenda loads, and the loaded rows are
 * narrowed by one filter object. Every change made in the bar, a grid or the day panel goes back
 * through the same function into the URL, and the next render starts from there. The rows that
 * pass the filter feed the subtitle totals, the grid by post and the publish button, so publishing
 * covers just the posts in view.
 */
import { CalendarDays, Send } from 'lucide-react'
import { useCallback, useDeferredValue, useLayoutEffect, useMemo, useRef } from 'react'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr, quantidadeComNome } from '@/data/calendario/textos'
import { useAgora } from '@/data/calendario/useAgora'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, Painel, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { AvisoDasOutrasEmpresas } from '../postos/AvisoDasOutrasEmpresas'
import { AvisoDosDocumentos } from './AvisoDosDocumentos'
import { BarraDaAgenda } from './BarraDaAgenda'
import { PainelDoDia } from './dia/PainelDoDia'
import { direitosNaAgenda } from './direitosNaAgenda'
import { type EstadoDaAgenda, estadoDaAgenda, urlDoEstadoDaAgenda } from './estadoDaAgenda'
import { criarFiltroDoQuadro } from './filtrarQuadro'
import { GradeDasPessoas } from './grade/GradeDasPessoas'
import { GradeDosPostos } from './grade/GradeDosPostos'
import { type LugarNaAgenda, publicarTurnos } from './gravarTurnos'
import type { LinhaDoQuadro } from './quadro'
import { useAgenda } from './useAgenda'

const somar = (linhas: readonly LinhaDoQuadro[], campo: 'vagos' | 'aPublicar') =>
  linhas.reduce((total, linha) => total + linha[campo], 0)

function Publicar({ linhas, periodo }: { linhas: readonly LinhaDoQuadro[] | undefined; periodo: string }) {
  const { gravar, gravando } = useGravacao()
  // The click handler keeps the rows of the render it was created in. This ref follows the latest
  // render, so that code resuming after the confirmation can reach the current rows.
  const atuais = useRef(linhas)
  useLayoutEffect(() => {
    atuais.current = linhas
  })

  // The question is built from the rows at click time, the write from the rows after the answer. A
  // cancelled question returns null and publishes nothing.
  async function publicar(visiveis: readonly LinhaDoQuadro[]) {
    const postos = visiveis.length === 1 ? visiveis[0]!.posto.nome : `${visiveis.length} postos`
    const quantos = somar(visiveis, 'aPublicar')
    const pergunta = {
      titulo: `Publicar ${quantidadeComNome(quantos, 'turno', 'turnos')}?`,
      mensagem: `${postos}, de ${periodo}. A equipe passa a ver estes turnos no aplicativo.`,
      tom: 'info',
      confirmar: 'Publicar',
    } as const
    // With a total of 0 there is nothing to confirm, so the question is skipped and publicarTurnos
    // is still called; its result goes to gravar like any other.
    if (quantos && !(await pedirConfirmacao(pergunta))) return null
    // As de agora: uma falta lançada enquanto a pergunta esperava não pode voltar a ser turno.
    const celulas = atuais.current?.flatMap(linha => linha.celulas) ?? []
    return publicarTurnos(celulas, `${postos} · ${periodo}`)
  }

  // The button stays disabled while the rows are undefined, which is what makes the non-null
  // assertion in onClick hold, and while a write is running.
  return (
    <Botao
      icone={<Send aria-hidden size={16} />}
      disabled={!linhas || gravando}
      onClick={() => gravar(() => publicar(linhas!))}
    >
      {gravando ? 'Publicando…' : 'Publicar o período'}
    </Botao>
  )
}

export function AgendaEscalasPage() {
  const { ator } = useAuth()
  const agora = useAgora()
  const hoje = diaNoFuso(agora)
  const [url, trocarUrl] = useParametrosDaUrl()
  const estado = estadoDaAgenda(url, hoje)
  const agenda = useAgenda(estado.inicio, estado.periodo, hoje)

  // Merges into the state read from the current parameters, not the rendered one, so a change does
  // not bring back older values of other fields. Using replace keeps filter clicks out of the
  // browser history.
  const mudar = (mudanca: Partial<EstadoDaAgenda>) =>
    trocarUrl(atual => urlDoEstadoDaAgenda({ ...estadoDaAgenda(atual, hoje), ...mudanca }, hoje), { replace: true })
  const ultimoMudar = useRef(mudar)
  useLayoutEffect(() => {
    ultimoMudar.current = mudar
  })
  // The callback keeps one identity for the life of the page, so the grids do not get a new prop
  // on each render; the ref supplies the newest version of the function.
  const abrir = useCallback((dia: LugarNaAgenda) => ultimoMudar.current({ dia }), [])

  const { cliente, posto, funcao, jornada, vinculo, situacao, dia } = estado
  // Only the filtering waits for the deferred text. The search box gets estado.busca directly and
  // keeps up with typing.
  const busca = useDeferredValue(estado.busca)
  const { clienteDe } = agenda
  const filtro = useMemo(
    () =>
      criarFiltroDoQuadro({ busca, cliente, posto, funcao, jornada, vinculo, situacao }, id => clienteDe.get(id)?.nome),
    [busca, cliente, posto, funcao, jornada, vinculo, situacao, clienteDe],
  )
  const linhas = useMemo(() => agenda.linhas?.filter(filtro.passa), [agenda.linhas, filtro])
  // Client and post are not tested by name: they count only when they drop rows. The others count
  // even when each row passes, as with a search text that matches all 12 of 12 posts.
  const filtrando = linhas?.length !== agenda.linhas?.length || !!(busca || funcao || jornada || vinculo || situacao)
  const pode = ator && direitosNaAgenda(ator)

  // The order matters: an error wins over the skeleton, since a failed load may have no rows
  // either, and an empty list is told apart from one still loading.
  function conteudo() {
    if (agenda.erro) return <ErroComTentar mensagem={mensagemDeErro(agenda.erro, 'ler a agenda')} />
    if (!linhas) return <Esqueleto linhas={10} altura="h-10" />
    if (!linhas.length)
      return (
        <Painel>
          <Vazio
            icone={<CalendarDays />}
            titulo={filtrando ? 'Nenhum posto neste filtro' : 'Nenhum posto ativo'}
            dica={
              filtrando
                ? 'Limpe os filtros ou mude o período.'
                : 'Cadastre um posto em Postos de Serviço e lote a equipe em Escalas & Turnos.'
            }
          />
        </Painel>
      )
    if (estado.ver === 'posto')
      return <GradeDosPostos agenda={agenda} linhas={linhas} filtro={filtro.daCelula} aoAbrir={abrir} />
    // The people view gets the unfiltered rows and a separate selection of people, with null
    // meaning no restriction. The assertion holds because linhas comes from agenda.linhas and was
    // checked above.
    return (
      <GradeDasPessoas
        agenda={agenda}
        linhas={agenda.linhas!}
        quem={filtrando ? filtro.pessoas(linhas) : null}
        aoAbrir={abrir}
      />
    )
  }

  // The panel's key joins post and date, so opening another cell mounts a new panel and no local
  // state passes from one day to the next.
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Agenda da Escala"
        subtitulo={
          linhas
            ? `${quantidadeComNome(somar(linhas, 'vagos'), 'vaga a cobrir', 'vagas a cobrir')} · ${quantidadeComNome(somar(linhas, 'aPublicar'), 'turno a publicar', 'turnos a publicar')}`
            : 'Quem trabalha em cada posto, dia a dia.'
        }
        acoes={
          pode?.editar && (
            <Publicar linhas={linhas} periodo={`${diaBr(estado.inicio)} a ${diaBr(agenda.dias.at(-1))}`} />
          )
        }
      />
      <AvisoDasOutrasEmpresas />
      <AvisoDosDocumentos funcionarios={agenda.funcionarios} escalas={agenda.escalas} hoje={hoje} />
      <BarraDaAgenda agenda={agenda} estado={estado} mudar={mudar} mostrando={linhas?.length} />
      {conteudo()}
      {dia && pode && (
        <PainelDoDia
          key={`${dia.postoId} ${dia.data}`}
          agenda={agenda}
          agora={agora}
          pode={pode}
          lugar={dia}
          aoFechar={() => mudar({ dia: null })}
        />
      )}
    </Pagina>
  )
}
