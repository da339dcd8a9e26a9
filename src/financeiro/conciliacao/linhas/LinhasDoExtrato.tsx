/*
 * Puts the lines of one statement on screen and joins reading them, filtering, marking, batch work
 * and the drawer. The outer component gets the data and the actions, deals with errors and
 * loading, and packs everything into the bancada that rows, drawer and batch window share. The
 * inner Lista owns the filter, the marks and which line or batch is open. Batch progress lives in
 * the outer one because the hook that builds the lines needs to know that a batch is running.
 * Changes come back as new lines, from which counts, selection and drawer are worked out again.
 */
import { CircleCheck } from 'lucide-react'
import { useMemo, useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { ExtratoEmTrabalho } from '../extratos/trabalho'
import { BarraDeSelecao, JanelaDoLote } from './AcoesEmLote'
import { AjudaDoDinheiro } from './AjudaDoDinheiro'
import type { Bancada } from './bancada'
import { contarLinhasNaTela, resumoDasLinhas } from './contagem'
import { CartoesDasLinhas, FiltrosDasLinhas } from './FiltrosDasLinhas'
import { type FiltroDasLinhas, filtrarLinhasNaTela, SEM_FILTRO } from './filtro'
import { GavetaDaLinha } from './GavetaDaLinha'
import { ItemDaLinha } from './ItemDaLinha'
import type { AndamentoDoLote, TipoDeLote } from './lote'
import { estaFeita, type LinhaNaTela } from './tipos'
import { useAcoesDaLinha } from './useAcoesDaLinha'
import { useDadosDaLista } from './useDadosDaLista'
import { useLinhasNaTela } from './useLinhasNaTela'

export function LinhasDoExtrato({ trabalho }: { trabalho: ExtratoEmTrabalho }) {
  const dados = useDadosDaLista(trabalho)
  const acoes = useAcoesDaLinha(trabalho)
  const [andamento, setAndamento] = useState<AndamentoDoLote | null>(null)
  // The hook takes the lines already resolved here and a plain yes or no for a running batch, so
  // it sees the start and end of the batch but not each step of its progress.
  const { lista, erro, funcionarios, erroDaFolha } = useLinhasNaTela(trabalho, dados, acoes.resolvidas, !!andamento)
  // The error is checked before the missing list; in the other order, a failed read that left no
  // list would show the loading skeleton for good. The employee and payroll errors below do not
  // stop the list, they only warn that some matches may be wrong.
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as faturas e despesas')} />
  if (!lista) return <Esqueleto linhas={6} altura="h-16" />
  return (
    <div className="flex flex-col gap-3">
      {funcionarios.erro && (
        <ErroComTentar
          mensagem={`Não consegui conferir os CPFs do extrato (${funcionarios.erro}): os Pix da folha podem aparecer sem correspondência.`}
          aoTentar={funcionarios.tentarDeNovo}
        />
      )}
      {erroDaFolha && (
        <ErroComTentar
          mensagem={`${mensagemDeErro(erroDaFolha, 'ler o que se pagou às pessoas nestes dias')} Um salário ou um adiantamento pode aparecer como parte de outra folha.`}
        />
      )}
      {lista.avisos.map(aviso => (
        <Aviso key={aviso}>{aviso}</Aviso>
      ))}
      <Lista linhas={lista.linhas} bancada={{ trabalho, dados, acoes }} andamento={andamento} aoAndar={setAndamento} />
      <AjudaDoDinheiro />
    </div>
  )
}

interface PropsDaLista {
  linhas: readonly LinhaNaTela[]
  bancada: Bancada
  andamento: AndamentoDoLote | null
  aoAndar: (andamento: AndamentoDoLote | null) => void
}

/**
 * Mounted only once the lines exist, so the first count and the starting filter are worked out
 * from real lines.
 */
function Lista({ linhas, bancada, andamento, aoAndar }: PropsDaLista) {
  const { somenteLeitura, ocupado } = bancada.trabalho
  const contagem = useMemo(() => contarLinhasNaTela(linhas), [linhas])
  // The starting filter depends on the count: with 3 lines left it is "pendentes", with none left
  // it is "todas", so a finished statement does not start on an empty list.
  const [filtro, filtrar] = useFiltrosDaTela<Required<FiltroDasLinhas>>({
    ...SEM_FILTRO,
    situacao: contagem.faltam ? 'pendentes' : 'todas',
  })
  const aVista = useMemo(() => filtrarLinhasNaTela(linhas, filtro), [linhas, filtro])
  // Only pending lines within the current filter can be marked together. "Select all" hands over
  // these fitids, not those of the whole statement.
  const marcaveis = useMemo(() => aVista.filter(linha => !estaFeita(linha)).map(({ fitid }) => fitid), [aVista])
  const { ids, marca, definir } = useMarcados()
  // Taken from all the lines and not from the visible ones, so a marked line hidden by a filter
  // still goes into the batch. A line that gets done drops out even if its id stays in the set.
  const selecionadas = useMemo(() => linhas.filter(linha => ids.has(linha.fitid) && !estaFeita(linha)), [linhas, ids])
  const [lote, setLote] = useState<TipoDeLote | null>(null)
  // A gaveta fecha quando a linha se resolve ou se desfaz, seja por quem for.
  const [aberta, setAberta] = useState<LinhaNaTela | null>(null)
  // What is stored is the line as it was when opened; what the drawer receives is its current
  // version, found by fitid with the same done state. If a line opened as pending becomes done,
  // nothing matches and the drawer goes away.
  const naGaveta =
    aberta && linhas.find(linha => linha.fitid === aberta.fitid && estaFeita(linha) === estaFeita(aberta))
  // Setting state during render is allowed here because the condition stops holding at once: the
  // next pass has aberta null. Without this clearing, the drawer would open by itself if the line
  // later returned to its earlier state.
  if (aberta && !naGaveta) setAberta(null)

  // The end of a batch clears its progress, its window and the marks. Merely closing the window,
  // through aoFechar, leaves the progress and the marks as they are.
  function terminarOLote() {
    aoAndar(null)
    setLote(null)
    definir([])
  }

  // The bar stays when the filter hides every pending line but some are still selected. The length
  // test before every() matters, because every() is true on an empty list and would show "all" as
  // marked. The drawer is keyed by fitid, so another line starts with fresh form state.
  return (
    <section aria-label="Linhas do extrato" className="rounded-lg border border-slate-200 bg-white">
      <div className="flex flex-col gap-3 border-b border-slate-200 p-3 sm:p-4">
        <CartoesDasLinhas contagem={contagem} filtro={filtro} aoMudar={filtrar} />
        <FiltrosDasLinhas linhas={linhas} mostrando={aVista.length} filtro={filtro} aoMudar={filtrar} />
      </div>
      {!somenteLeitura && marcaveis.length + selecionadas.length > 0 && (
        <BarraDeSelecao
          selecionadas={selecionadas}
          todas={marcaveis.length > 0 && marcaveis.every(fitid => ids.has(fitid))}
          ocupado={!!ocupado}
          aoMarcarTodas={todas => definir(todas ? marcaveis : [])}
          aoAbrir={setLote}
        />
      )}
      <ListaLonga itens={aVista} idDe={({ fitid }) => fitid} alturaDoItem={96}>
        {linha => (
          <ItemDaLinha linha={linha} bancada={bancada} marca={marca(linha.fitid)} aoAbrir={() => setAberta(linha)} />
        )}
      </ListaLonga>
      {!aVista.length && (
        <Vazio
          {...(resumoDasLinhas(contagem).tudoFeito && filtro.situacao === 'pendentes'
            ? { titulo: 'Nada falta neste extrato', icone: <CircleCheck /> }
            : { titulo: 'Nenhuma linha com estes filtros' })}
          acao={
            <Botao variante="secundario" onClick={() => filtrar(SEM_FILTRO)}>
              Ver todas as linhas
            </Botao>
          }
        />
      )}
      {naGaveta && (
        <GavetaDaLinha key={naGaveta.fitid} linha={naGaveta} bancada={bancada} aoFechar={() => setAberta(null)} />
      )}
      {lote && (
        <JanelaDoLote
          selecionadas={selecionadas}
          bancada={bancada}
          andamento={andamento}
          aoAndar={aoAndar}
          tipo={lote}
          aoTerminar={terminarOLote}
          aoFechar={() => setLote(null)}
        />
      )}
    </section>
  )
}
