/*
 * Lets the user act on several selected bank lines at once. A bar shows the count and sum of the
 * selection, with buttons that open a dialog for one kind of batch. The dialog splits the
 * selection into lines that qualify and lines left out, asks for the category or reason they will
 * share, and runs the qualifying ones through the per-line actions of the bancada. Progress is
 * owned by the parent: the dialog reports it through aoAndar and reads it back as andamento.
 */
import { useMemo, useState } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { juntarClasses, pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { SeletorDeCategoria } from '../../plano/seletores'
import { usePlanoDeContas } from '../../plano/usePlanoDeContas'
import { motivoValido } from '../casar/linha'
import type { Bancada } from './bancada'
import { avisoDaFolhaAberta } from './folha'
import {
  type AndamentoDoLote,
  categoriaDeTodas,
  executarLote,
  type LoteDeLinhas,
  loteDeAceite,
  loteDeDespesas,
  loteDeIgnorar,
  somaDasLinhas,
  type TipoDeLote,
  textoDoFimDoLote,
  textoDoLote,
} from './lote'
import { AvisoDoMesFechado, girando, MotivoDeIgnorar } from './pecas'
import { descricaoDaLinha, type LinhaNaTela } from './tipos'

/**
 * Ties each kind of batch to its title and to the function that splits a selection into itens and
 * fora. With satisfies, a TipoDeLote without an entry fails to compile, while each montar keeps
 * its exact type.
 */
const LOTES = {
  aceite: { titulo: 'Aceitar as sugestões exatas', montar: loteDeAceite },
  criar: { titulo: 'Criar despesas em lote', montar: loteDeDespesas },
  ignorar: { titulo: 'Ignorar em lote', montar: loteDeIgnorar },
} satisfies Record<TipoDeLote, unknown>

interface PropsDaBarra {
  selecionadas: readonly LinhaNaTela[]
  todas: boolean
  ocupado: boolean
  aoMarcarTodas: (marcadas: boolean) => void
  aoAbrir: (tipo: TipoDeLote) => void
}

function BotoesDaSelecao({ selecionadas, ocupado, aoAbrir, aoMarcarTodas }: PropsDaBarra) {
  // Builds the same batches as the dialog just to count them, so the number on a button is the
  // number of lines the dialog would process. With five lines selected and two of them exact, the
  // first button reads (2); at zero it is disabled.
  const [exatas, semPar] = useMemo(
    () => [loteDeAceite(selecionadas).itens.length, loteDeDespesas(selecionadas).itens.length],
    [selecionadas],
  )
  return (
    <div className="flex flex-wrap gap-2 max-lg:pb-2">
      <Botao
        variante="escritorio"
        title="Só as que têm sugestão exata e única"
        disabled={ocupado || !exatas}
        onClick={() => aoAbrir('aceite')}
      >
        Aceitar sugestões exatas ({exatas})
      </Botao>
      <Botao
        variante="escritorio"
        title="Só saídas sem correspondência"
        disabled={ocupado || !semPar}
        onClick={() => aoAbrir('criar')}
      >
        Criar despesas em lote ({semPar})
      </Botao>
      <Botao variante="escritorio" disabled={ocupado} onClick={() => aoAbrir('ignorar')}>
        Ignorar com motivo…
      </Botao>
      <Botao variante="escritorio" onClick={() => aoMarcarTodas(false)}>
        Limpar seleção
      </Botao>
    </div>
  )
}

/** Está sempre no lugar: marcar a primeira linha não empurra a lista. */
export function BarraDeSelecao(props: PropsDaBarra) {
  const { selecionadas, todas, aoMarcarTodas } = props
  // At zero the checkbox offers to mark all pending lines and no action buttons are rendered; from
  // one on, the bar turns sticky and shows the sum.
  const quantas = selecionadas.length
  return (
    <div
      className={juntarClasses(
        'flex min-h-12 flex-wrap items-center justify-between gap-x-3 border-b px-3',
        quantas ? 'sticky top-0 z-10 border-marca-200 bg-marca-50' : 'border-slate-200 bg-slate-50',
      )}
    >
      <LinhaDeMarcar checked={todas} aoMudar={aoMarcarTodas} className="tabular-nums">
        {quantas
          ? `${pluralizar(quantas, 'selecionada', 'selecionadas')} · ${formatarCentavos(somaDasLinhas(selecionadas))}`
          : 'Marcar todas as pendentes desta lista'}
      </LinhaDeMarcar>
      {quantas > 0 && <BotoesDaSelecao {...props} />}
    </div>
  )
}

/**
 * How many left-out lines are spelled out. With 11 left out, eight are listed and a last item says
 * "e mais 3."
 */
const FORA_A_VISTA = 8

function FicamDeFora({ fora, linhas }: { fora: LoteDeLinhas['fora']; linhas: readonly LinhaNaTela[] }) {
  // The fora entries carry only a fitid and a reason, so the readable label is looked up in the
  // whole selection. An id not found there is shown as it is.
  const nomeDe = (fitid: string) => {
    const linha = linhas.find(uma => uma.fitid === fitid)
    return linha ? `${diaBr(linha.data)} · ${linha.favorecido || descricaoDaLinha(linha)}` : fitid
  }
  return (
    <div className="rounded-md bg-slate-50 p-3">
      <p className="font-medium">{fora.length} das selecionadas ficam de fora deste lote:</p>
      <ul className="mt-1 list-disc space-y-0.5 pl-5">
        {fora.slice(0, FORA_A_VISTA).map(({ fitid, motivo }) => (
          <li key={fitid}>
            {nomeDe(fitid)} — {motivo}
          </li>
        ))}
        {fora.length > FORA_A_VISTA && <li>e mais {fora.length - FORA_A_VISTA}.</li>}
      </ul>
    </div>
  )
}

interface PropsDaJanela {
  tipo: TipoDeLote
  selecionadas: readonly LinhaNaTela[]
  bancada: Bancada
  /**
   * Null when no batch is running; a non-null value disables the fields and shows the confirm
   * button as saving.
   */
  andamento: AndamentoDoLote | null
  aoAndar: (andamento: AndamentoDoLote) => void
  aoTerminar: () => void
  aoFechar: () => void
}

export function JanelaDoLote({ tipo, selecionadas, bancada, andamento, aoAndar, aoTerminar, aoFechar }: PropsDaJanela) {
  const notify = useToast()
  const { nomeDaCategoria } = usePlanoDeContas()
  const [motivo, setMotivo] = useState('')
  const lote = useMemo(() => LOTES[tipo].montar(selecionadas), [tipo, selecionadas])
  // The initializer runs once, at mount. If the selection changes later, lote is rebuilt but the
  // category already in the field stays.
  const [categoriaId, setCategoriaId] = useState(() => categoriaDeTodas(lote.itens))
  const { acoes, trabalho, dados } = bancada
  // Taken from the qualifying lines, not the whole selection, so a day that only appears among the
  // left-out lines raises no warning. The Set keeps each day once.
  const dias = [...new Set(lote.itens.map(({ data }) => data))]
  const folhaAberta = tipo === 'criar' && avisoDaFolhaAberta(dados.titulos.despesas, dias)

  // Handles one line for executarLote. Whatever is neither 'ignorar' nor 'criar' falls through to
  // acceptance, where a line without sugestaoUnica gives false and no action is called.
  async function agir(linha: LinhaNaTela) {
    if (tipo === 'ignorar') return acoes.ignorarLinha(linha, motivo, true)
    if (tipo === 'criar')
      return acoes.criarDespesaDaLinha(
        linha,
        { categoriaId, empresaId: trabalho.conta?.empresaId },
        { silencioso: true },
      )
    return !!linha.sugestaoUnica && acoes.conciliarComTitulo(linha, linha.sugestaoUnica, true)
  }

  // An error can only come from the field that the current tipo displays. Accepting suggestions
  // has no field, so it passes straight through.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    motivo: tipo === 'ignorar' && !motivoValido(motivo) && 'Escreva o motivo (pelo menos 5 letras).',
    categoriaId: tipo === 'criar' && !categoriaId && 'Escolha a categoria das despesas.',
  }))

  // Validation comes first, so an incomplete form starts no batch. aoTerminar and the toast wait
  // for executarLote to finish, and a single failure is enough for an error toast: nine lines done
  // and one failed is still reported as 'error'.
  async function confirmar() {
    if (cobrarErros()) return
    const fim = await executarLote(lote.itens, agir, aoAndar)
    aoTerminar()
    notify(textoDoFimDoLote(fim), fim.falhas ? 'error' : 'success')
  }

  // Failures count as processed in the button text: 3 feitas and 1 falha out of 10 read "4 de 10".
  // A batch with no qualifying lines cannot be confirmed, though the dialog still explains why
  // each was left out.
  return (
    <Janela
      open
      title={LOTES[tipo].titulo}
      aoFechar={aoFechar}
      principal={{
        rotulo: 'Confirmar',
        fazendo: andamento && `${andamento.feitas + andamento.falhas} de ${andamento.total}`,
        gravando: !!andamento,
        disabled: !lote.itens.length,
        icone: andamento && girando,
        aoClicar: confirmar,
      }}
    >
      <fieldset disabled={!!andamento} className="flex min-w-0 flex-col gap-3 text-sm text-slate-700">
        {folhaAberta && <Aviso>{folhaAberta}</Aviso>}
        {tipo === 'criar' && <AvisoDoMesFechado dias={dias} fechadoAte={dados.dp.fechadoAte} />}
        {tipo === 'criar' && (
          <CampoForm label="Categoria de todas as despesas" required error={erros.categoriaId}>
            <SeletorDeCategoria value={categoriaId} aoMudar={setCategoriaId} vazio="-- escolha --" />
          </CampoForm>
        )}
        {tipo === 'ignorar' && (
          <MotivoDeIgnorar
            pergunta="Motivo (vale para todas e fica gravado com o seu nome)"
            motivo={motivo}
            erro={erros.motivo}
            aoMudar={setMotivo}
          />
        )}
        <p className="font-medium text-slate-900">
          {textoDoLote(tipo, lote, tipo === 'ignorar' ? motivo : categoriaId && nomeDaCategoria(categoriaId))}
        </p>
        {lote.fora.length > 0 && <FicamDeFora fora={lote.fora} linhas={selecionadas} />}
        <p className="text-xs text-slate-600">
          Cada linha grava sozinha (como um clique): se uma falhar, as outras continuam e o fim diz quantas foram.
        </p>
      </fieldset>
    </Janela>
  )
}
