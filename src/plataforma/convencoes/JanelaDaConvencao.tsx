/*
 * Edits one convention in a window, from a form that arrives ready in `inicial`, and saves it. The
 * whole form is a single state object; the sections and the table of functions receive slices of
 * it and send back partial changes through `mudar`. On each render the form is compared with the
 * stored conventions to obtain errors, which stop the saving, and two notices, about overlap and
 * about uncovered days, which do not. Saving validates first, then writes the form against
 * `inicial` as its baseline, and closes the window if the write went through.
 */
import { useRef, useState } from 'react'
import { NOMES_DAS_CATEGORIAS } from '@/cadastro/cargos/categorias'
import { NOMES_DAS_FUNCOES } from '@/cadastro/cargos/funcaoDoCargo'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { diaBr } from '@/data/calendario/textos'
import { UFS } from '@/data/endereco/ufs'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ListaRepetivel } from '@/data/ui/formulario/ListaRepetivel'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import {
  concorrentesDoFormulario,
  diasSemConvencao,
  errosDaConvencao,
  type FormularioDaConvencao,
  pisoVazio,
} from './formulario'
import { AdicionaisEBeneficios, VigenciaERegistro } from './SecoesDaConvencao'
import { salvarConvencao } from './salvarConvencao'
import { TabelaDeFuncoes } from './TabelaDeFuncoes'

/**
 * Shown in this order, since the selection is rendered with `ordenar={false}`.
 */
const TIPOS: Record<FormularioDaConvencao['tipo'], string> = {
  cct: 'Convenção (entre sindicatos)',
  act: 'Acordo de uma empresa',
  sentencaNormativa: 'Sentença normativa',
}
interface Props {
  /**
   * More than a starting value: it must stay the same object while the window is open. Saving
   * compares against it, the unsaved-changes check uses its identity, and so does the count of
   * functions still to correct. With 300 functions brought from the previous validity and 2
   * edited, 298 row objects are still those of `inicial`, and that is the number shown.
   */
  inicial: FormularioDaConvencao
  /**
   * The full list, not the searched one: overlaps, gaps and repeated registrations are looked for
   * in it.
   */
  convencoes: readonly ConvencaoDaBiblioteca[]
  /** O que veio do extrato lido, por subir. */
  pdfDoExtrato: File | null
  aoFechar: () => void
}

export function JanelaDaConvencao({ inicial, convencoes, pdfDoExtrato, aoFechar }: Props) {
  // Starts as the very object in `inicial`, so `form !== inicial` is false until the first change.
  // Typing a value and then undoing it still counts as a change, because `mudar` has made a new
  // object by then.
  const [form, setForm] = useState(inicial)
  // Merges into the latest state rather than the rendered one, so two changes in the same event
  // both survive. The merge is shallow: whoever changes `alimentacao`, `noturno` or a list has to
  // send it whole.
  const mudar = (campos: Partial<FormularioDaConvencao>) => setForm(atual => ({ ...atual, ...campos }))
  // Kept apart from the form because it is a file to upload, not a field of the record. A later
  // choice replaces the one that came with the extract.
  const [pdf, setPdf] = useState(pdfDoExtrato)
  const seletor = useRef<HTMLInputElement>(null)
  const notify = useToast()
  // `gravando` serves the button and also the comparisons below. `frase` gives the text for a
  // thrown error, such as the refusal when someone else has changed the same field, with a generic
  // sentence when there is no message.
  const { gravar, gravando } = useGravacao({
    frase: erro => (erro as Error | null)?.message || 'Não consegui guardar a convenção.',
  })
  // A lista já mostra a que está a caminho, e ela não concorre consigo mesma.
  const guardadas = gravando ? [] : convencoes
  // The errors come from the current form, so correcting a field is reflected without any other
  // step.
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDaConvencao(form, guardadas))
  // Cada função que se corrige é outro objeto.
  const deAntes = new Set(inicial.tabelaDeFuncoes)
  // Conventions that cover the same people on the same days. This is a notice and not an error:
  // the person may still save and then end the other one.
  const aoLado = concorrentesDoFormulario(form, guardadas)
  // The stretch with no convention before this one starts, or null when there is none. If the
  // previous one ends on 2026-12-31 and this one starts on 2027-03-01, the gap runs from
  // 2027-01-01 to 2027-02-28.
  const vazio = diasSemConvencao(form, guardadas)

  async function salvar() {
    // Has to come before `gravar`, so that a form with errors never reaches the database. The same
    // call tells the form that its errors are now due.
    if (cobrarErros()) return
    const feito = await gravar(async () => {
      // Three things go together: what is on screen, what the form looked like on opening, and the
      // file, if any. The middle one is what lets a colleague's change to another field survive
      // this save.
      const desfecho = await salvarConvencao(form, inicial, pdf)
      // The outcome has either a sentence to show or an error about the PDF. The second is
      // reported in its own toast and is not thrown, so a failed upload does not take the path of
      // a failed save.
      if ('frase' in desfecho) return desfecho.frase
      notify(desfecho.erroDoPdf, 'error')
      return ''
    })
    // When the write does not go through, the window stays open with everything that was typed.
    if (feito) aoFechar()
  }

  // The title follows `form.id`, which is empty for a new validity, so that one reads "Nova
  // convenção" though it began as a copy. A window opened from an extract counts as altered from
  // the start, because its PDF is not stored yet. The company CNPJ field appears for `act` alone;
  // what was typed there stays in the form if the type changes, and is dropped when the record is
  // built. Observations are one string per line, joined for the box and split again on each
  // keystroke, blank lines included.
  return (
    <Janela
      open
      size="xl"
      title={form.id ? 'Corrigir a convenção' : 'Nova convenção'}
      subtitulo="Vale em todos os clientes assim que se guarda."
      alterada={form !== inicial || pdf !== null}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Guardar', gravando, aoClicar: salvar }}
    >
      {form.naoLido.length > 0 && (
        <NotaDoFormulario tom="atencao" className="mb-4">
          Não achei no PDF: {form.naoLido.join(', ')}. Preencha à mão.
        </NotaDoFormulario>
      )}
      <GradeDoFormulario>
        <CampoForm label="Nome" required error={erros.nome} className="col-span-full">
          <CampoTexto value={form.nome} aoMudar={nome => mudar({ nome })} />
        </CampoForm>
        <CampoForm label="Tipo">
          <Selecao ordenar={false} value={form.tipo} opcoes={TIPOS} aoEscolher={tipo => mudar({ tipo })} />
        </CampoForm>
        {form.tipo === 'act' && (
          <CampoForm label="CNPJ da empresa que assinou" required error={erros.empresaCnpj}>
            <CampoTexto value={form.empresaCnpj} aoMudar={empresaCnpj => mudar({ empresaCnpj })} />
          </CampoForm>
        )}
        <CampoForm label="Categoria">
          <Selecao
            ordenar={false}
            value={form.categoria}
            opcoes={NOMES_DAS_CATEGORIAS}
            aoEscolher={categoria => mudar({ categoria })}
          />
        </CampoForm>
        <CampoForm label="Estado">
          <Selecao value={form.uf} opcoes={UFS} aoEscolher={uf => mudar({ uf })} />
        </CampoForm>
        <CampoForm
          label="Municípios"
          hint="Separados por vírgula; em branco, o estado inteiro."
          className="col-span-full"
        >
          <CaixaDeTexto rows={2} value={form.municipios} aoMudar={municipios => mudar({ municipios })} />
        </CampoForm>
        <CampoForm label="Sindicato dos trabalhadores">
          <CampoTexto value={form.sindicatoLaboral} aoMudar={sindicatoLaboral => mudar({ sindicatoLaboral })} />
        </CampoForm>
        <CampoForm label="CNPJ do sindicato das empresas">
          <CampoTexto
            value={form.sindicatoPatronalCnpj}
            aoMudar={sindicatoPatronalCnpj => mudar({ sindicatoPatronalCnpj })}
          />
        </CampoForm>
      </GradeDoFormulario>
      <BlocoDaJanela titulo="Vigência e registro">
        <VigenciaERegistro form={form} mudar={mudar} erros={erros} />
        {aoLado.length > 0 && (
          <NotaDoFormulario tom="atencao" className="mt-3">
            Nos mesmos dias já vale para as mesmas pessoas: {aoLado.map(({ nome }) => nome).join('; ')}. Entre duas, as
            contas não escolhem: se esta toma o lugar da outra, diga na outra em que dia acaba.
          </NotaDoFormulario>
        )}
        {vazio && (
          <NotaDoFormulario tom="atencao" className="mt-3">
            De {diaBr(vazio.de)} a {diaBr(vazio.ate)} nenhuma convenção vale para estas pessoas, e a folha não confere o
            piso delas. Se a anterior valeu até esta começar, corrija nela o fim.
          </NotaDoFormulario>
        )}
        <LinhaDeMarcar
          checked={form.economicoPendente}
          aoMudar={economicoPendente => mudar({ economicoPendente })}
          detalhe="A convenção vale, mas o piso ainda é o do ano passado."
        >
          As cláusulas econômicas ainda não foram negociadas
        </LinhaDeMarcar>
      </BlocoDaJanela>
      <BlocoDaJanela titulo="Pisos" apoio="Um piso sem valor não se guarda.">
        <ListaRepetivel
          itens={form.pisos}
          mudar={pisos => mudar({ pisos })}
          novo={pisoVazio}
          rotuloDeAdicionar="Adicionar um piso"
          vazio="Nenhum piso."
          titulo={({ funcao }) => NOMES_DAS_FUNCOES[funcao as keyof typeof NOMES_DAS_FUNCOES] ?? funcao}
          minimo="11rem"
          campos={(piso, mudarPiso) => (
            <>
              <CampoForm label="Função">
                <Selecao value={piso.funcao} opcoes={NOMES_DAS_FUNCOES} aoEscolher={funcao => mudarPiso({ funcao })} />
              </CampoForm>
              <CampoForm label="Piso">
                <CampoDinheiro valueCents={piso.centavos} aoMudar={centavos => mudarPiso({ centavos })} />
              </CampoForm>
              <CampoForm label="A partir de">
                <CampoData value={piso.aPartirDe} aoMudar={aPartirDe => mudarPiso({ aPartirDe })} />
              </CampoForm>
            </>
          )}
        />
        <TabelaDeFuncoes
          funcoes={form.tabelaDeFuncoes}
          mudar={tabelaDeFuncoes => mudar({ tabelaDeFuncoes })}
          porCorrigir={form.encerra ? form.tabelaDeFuncoes.filter(funcao => deAntes.has(funcao)).length : 0}
        />
      </BlocoDaJanela>
      <BlocoDaJanela titulo="Adicionais e benefícios">
        <AdicionaisEBeneficios form={form} mudar={mudar} erros={erros} />
        <CampoForm label="Observações" hint="Uma por linha." className="mt-3">
          <CaixaDeTexto
            value={form.observacoes.join('\n')}
            aoMudar={texto => mudar({ observacoes: texto.split('\n') })}
          />
        </CampoForm>
      </BlocoDaJanela>
      <BlocoDaJanela titulo="PDF">
        <div className="flex flex-wrap items-center gap-3 text-sm text-slate-700">
          {pdf ? pdf.name : form.id ? 'O que já está anexado fica.' : 'Nenhum.'}
          <Botao variante="escritorio" onClick={() => seletor.current?.click()}>
            {pdf ? 'Trocar o PDF' : 'Anexar um PDF'}
          </Botao>
          <SeletorDeArquivo
            ref={seletor}
            accept="application/pdf"
            aria-label="PDF da convenção"
            aoEscolher={([arquivo]) => setPdf(arquivo)}
          />
        </div>
      </BlocoDaJanela>
    </Janela>
  )
}
