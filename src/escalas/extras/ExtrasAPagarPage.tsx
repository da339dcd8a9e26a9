/*
 * Shows the extras to be paid, lets permitted users mark them and send them for payment, and
 * prints the list. The chosen view decides what useExtras reads: pending ones of any date, or
 * those of a period. Its filtered extras then feed the table, the indicators, the CLT warning and
 * the printed paper. The marks live here as a set of ids, and what is sent is the intersection of
 * that set with the selectable rows on screen, so the button, the total and the sending work from
 * the same derived list.
 */
import { Printer, Send } from 'lucide-react'
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { abrirPapel } from '@/data/papel/abrir'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { resumoDosFiltros } from '@/data/ui/listas/opcoes'
import { PeriodoRapido, usePeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode, temPapel } from '@/sessao/permissoes/ator'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { colunasDosExtras } from './colunasDosExtras'
import { enviarParaPagamento } from './enviarParaPagamento'
import { AVISO_CLT_COMO_DIARIA, extraSelecionavel, somarExtras } from './extra'
import { destaquesDosExtras, papelDosExtras, temCltComoDiaria } from './papelDosExtras'
import { useExtras } from './useExtras'

/**
 * The keys are the values of the view, and the key pendentes is compared by name further down; the
 * texts are just what the switch shows.
 */
const VISTAS = { pendentes: 'Pendentes', periodo: 'Por período' }

export function ExtrasAPagarPage() {
  const { ator } = useAuth()
  const identidade = useIdentidadeVisual()
  const notify = useToast()
  const [vista, setVista] = useVistaDaTela('ver', VISTAS)
  const [periodo, setPeriodo] = usePeriodoRapido()
  const [marcados, setMarcados] = useState<ReadonlySet<string>>(new Set())
  const { gravar, gravando: enviando } = useGravacao()
  const pendentes = vista === 'pendentes'
  // A null period asks for the pending extras of any date. The chosen period stays in its own
  // state meanwhile, so it is still there on going back to that view.
  const lista = useExtras(pendentes ? null : periodo)
  const { extras, busca, filtros } = lista

  // Both the role and the edit permission are required, and with no actor the answer is false.
  // Without it there are no selectable rows, no check boxes and no send button.
  const podeEnviar = !!ator && temPapel(ator, 'Admin', 'Financeiro') && atorPode(ator, 'editar')
  const selecionaveis = podeEnviar ? extras.filter(extraSelecionavel) : []
  // O que um filtro escondeu não vai para pagamento sem ser visto.
  const escolhidos = selecionaveis.filter(({ id }) => marcados.has(id))
  // Builds a new set instead of changing the current one, because React ignores a state update
  // that hands back the same object. With a and b marked, toggling b leaves a, and toggling c
  // gives a, b and c.
  const alternar = (id: string) =>
    setMarcados(new Set(marcados.has(id) ? [...marcados].filter(outro => outro !== id) : [...marcados, id]))

  async function enviar() {
    // The empty string stands for a sending that went through and null for one that did not. Marks
    // are cleared only when gravar resolves to a truthy result, so otherwise the choice remains
    // for another try. Clearing empties the whole set, including ids hidden by a filter: with
    // three marked and one hidden, two are sent and none stays marked.
    if (await gravar(async () => ((await enviarParaPagamento(escolhidos, notify)) ? '' : null))) setMarcados(new Set())
  }

  function imprimir() {
    // The paper takes the extras as filtered on screen and pays no attention to the marks. The
    // title and the identification follow the view, and the filter line states what narrowed the
    // list; a blank search is dropped from it instead of printing an empty name.
    const html = papelDosExtras({
      extras,
      marca: marcaDaIdentidade(identidade),
      titulo: pendentes ? 'Extras a pagar' : 'Extras do período',
      identificacao: pendentes
        ? `pendentes de qualquer data — impresso em ${diaBr(hoje())}`
        : `${diaBr(periodo.de)} a ${diaBr(periodo.ate)}`,
      filtros: [busca.trim() && `nome "${busca.trim()}"`, resumoDosFiltros(filtros)].filter(Boolean).join(' · '),
    })
    // abrirPapel hands back a text when there is something to tell the user, and that text is
    // shown as an error.
    const problema = abrirPapel(html, 'o relatório dos extras')
    if (problema) notify(problema, 'error')
  }

  // The mark-all line needs at least one selectable row, otherwise 0 of 0 would show as checked.
  // Ticking it replaces the set with the rows in view, so marks hidden by a filter are lost, and
  // unticking empties it. An error is tested before loading, so it wins when both are present, and
  // printing is disabled in either state. The empty message depends on the total before filtering,
  // to tell a search without results from a list without extras.
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Extras a pagar"
        subtitulo="Cada cobertura paga por diária, com o valor da tabela no dia em que foi lançada."
        acoes={
          <>
            <Botao
              variante="secundario"
              icone={<Printer aria-hidden size={16} />}
              disabled={lista.carregando || !!lista.erro}
              onClick={imprimir}
            >
              Imprimir
            </Botao>
            {podeEnviar && (
              <Botao icone={<Send aria-hidden size={16} />} disabled={enviando || !escolhidos.length} onClick={enviar}>
                Enviar para pagamento
              </Botao>
            )}
          </>
        }
      />
      <div className="flex flex-wrap items-center justify-between gap-x-6 gap-y-2">
        <Segmentos rotulo="O que ver" valor={vista} opcoes={VISTAS} aoMudar={setVista} />
        <AntesDaLista
          naFila
          tituloDosAvisos="Há funcionário CLT pago como diária"
          avisos={temCltComoDiaria(extras) && <Aviso>{AVISO_CLT_COMO_DIARIA}</Aviso>}
        />
        {selecionaveis.length > 0 && (
          <LinhaDeMarcar
            className="sm:-my-2"
            checked={escolhidos.length === selecionaveis.length}
            aoMudar={todos => setMarcados(new Set(todos ? selecionaveis.map(({ id }) => id) : []))}
            detalhe={`${escolhidos.length} de ${selecionaveis.length} · ${formatarCentavos(somarExtras(escolhidos).centavos)}`}
          >
            Marcar todos os que estão a pagar
          </LinhaDeMarcar>
        )}
      </div>
      <FiltrosDaLista
        periodo={!pendentes && <PeriodoRapido valor={periodo} aoMudar={setPeriodo} />}
        busca={<CaixaDeBusca valor={busca} aoMudar={lista.setBusca} placeholder="Buscar pelo nome…" />}
        filtros={filtros}
        aoLimpar={lista.limpar}
        mostrando={extras.length}
        total={lista.total}
        nomeDoItem={['extra', 'extras']}
      />
      {lista.erro ? (
        <ErroComTentar mensagem={mensagemDeErro(lista.erro, 'ler os extras')} />
      ) : lista.carregando ? (
        <Esqueleto linhas={6} altura="h-14" />
      ) : (
        <>
          <AntesDaLista>
            <Indicadores numaLinha itens={destaquesDosExtras(extras)} />
          </AntesDaLista>
          <DataTable
            noEndereco
            columns={colunasDosExtras(podeEnviar ? { marcados, alternar } : null, lista.nomeDoCliente)}
            data={extras}
            getRowId={({ id }) => id}
            emptyMessage={
              lista.total
                ? 'Nenhum extra com essa busca e esses filtros.'
                : 'Nenhum extra nesta lista. Eles nascem na Agenda da Escala, quando um freelancer cobre um posto ou, se é lotado nele, aceita o dia, é marcado presente ou bate o ponto ali.'
            }
          />
        </>
      )}
    </Pagina>
  )
}
