/*
 * Edits what people see and must answer when they register for events: the job names, the required
 * fields, the company's own questions and the texts of the public links. Unlike the door settings,
 * all of it lives in one draft built from cfg. The parts of the page receive that draft as form
 * and send changes back through mudar, without saving anything themselves. The save bar checks the
 * draft, hands it to gravarCadastro together with the state it was opened with, and drops it only
 * when the save succeeded.
 */
import { Lock } from 'lucide-react'
import { BarraDeSalvar } from '@/data/ui/formulario/BarraDeSalvar'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { ListaRepetivel } from '@/data/ui/formulario/ListaRepetivel'
import { BotaoAdicionar, BotaoRemover, LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunhoAoVivo } from '@/data/ui/formulario/useRascunhoAoVivo'
import { usePerguntaAoSair } from '@/data/ui/janelas/usePerguntaAoSair'
import { Botao } from '@/data/ui/pagina/Botao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { NOME_DA_CENTRAL_CONTABIL } from '@/sessao/permissoes/telas/contador'
import { type ChaveDoTexto, TEXTOS_DOS_LINKS, type TextoDoLink, VIGILANTE } from '../noite/textosDosLinks'
import type { CampoDeCadastro, TipoDoCampoDeCadastro } from '../tipos'
import { CATALOGO_DE_CAMPOS } from './cadastroExigido'
import { errosDoCadastro, type FormularioDoCadastro, formularioDoCadastro } from './formularioDoCadastro'
import { gravarCadastro } from './gravarCadastro'
import { type PropsDosAjustes, useGravarConfig } from './useGravarConfig'

/**
 * Labels for the answer types, passed directly as the options of the 'Resposta' select. The Record
 * type requires an entry for each TipoDoCampoDeCadastro, so a new type without a label here does
 * not compile. The keys are what the field stores, so a label can be reworded freely but a key
 * cannot.
 */
const TIPOS: Readonly<Record<TipoDoCampoDeCadastro, string>> = {
  texto: 'Texto de uma linha',
  paragrafo: 'Texto comprido',
  numero: 'Número',
  data: 'Data',
  simnao: 'Sim ou não',
  escolha: 'Uma opção',
  multipla: 'Várias opções',
}

/**
 * Sets the order and headings of the text sections. The type checks that each page name exists but
 * not that all of them are listed, so a text whose pagina is absent from here would have no box on
 * the screen.
 */
const PAGINAS: readonly [TextoDoLink['pagina'], string][] = [
  ['cadastro', 'Link de cadastro'],
  ['atualizacao', 'Link de atualização'],
  ['convite', 'Convite de trabalho'],
]

/**
 * A function and not a constant, so that each added question gets an id of its own. The id is
 * 'campo-' plus the first eight hexadecimal digits of a UUID, for example 'campo-3f2a91bc'. It
 * does not come from the wording, so the question can be rewritten without changing its id, which
 * also keys the error of its options. A new question starts as optional one-line text; while
 * rotulo is empty the list shows its position instead, as in 'Campo 2'.
 */
const campoNovo = (): CampoDeCadastro => ({
  id: `campo-${crypto.randomUUID().slice(0, 8)}`,
  rotulo: '',
  tipo: 'texto',
  obrigatorio: false,
})

/**
 * What each part of the page needs to work on the shared draft. The parts hold no state, so a
 * change made in one is seen by the others on the next render: a job name typed at the top becomes
 * a choice in 'Só para a função' below.
 */
interface PropsDaParte {
  /**
   * Treated as read-only by the parts, which build new arrays and objects for mudar and never
   * alter these in place.
   */
  form: FormularioDoCadastro
  /**
   * Takes only the fields that change, but each one in full. A part that changes one item inside a
   * list or inside textos must send the whole new list or object, with the other items copied
   * over.
   */
  mudar: (mudanca: Partial<FormularioDoCadastro>) => void
}

/**
 * Lists the catalogue of fields and lets each one be required or optional. Fields marked porLei
 * show a locked button with no click action, so they cannot be relaxed from here, whatever
 * camposObrigatorios contains. The final notes tell the person which data are required in any case
 * and that a missing field does not bar anyone.
 */
function OQueOCadastroExige({ form, mudar }: PropsDaParte) {
  // Holds only the ids of the required fields; an id that is absent means optional.
  const { camposObrigatorios } = form
  // The rows follow the order of CATALOGO_DE_CAMPOS and not the order in which fields were marked.
  // The remark about functions appears only when soParaFuncoes has entries, so an empty list adds
  // no text to the row.
  return (
    <SecaoDaPagina className="flex flex-col gap-3">
      <div>
        <h3 className="text-sm font-semibold text-slate-900">O que o cadastro EXIGE</h3>
        <p className="mt-0.5 max-w-3xl text-sm text-slate-600">
          Campo obrigatório é cobrado no link de cadastro, na ficha aqui de dentro e no{' '}
          <strong>link de atualização</strong> — e quem está sem ele aparece como pendência no book e no convite do
          evento.
        </p>
      </div>
      <ul className="flex flex-col divide-y divide-slate-100">
        {CATALOGO_DE_CAMPOS.map(({ id, rotulo, ajuda, porLei, soParaFuncoes }) => {
          // Decides both what the button shows and what a click does. With ['rg', 'foto']
          // required, clicking the row 'foto' sends ['rg'], and clicking it again sends ['rg',
          // 'foto']. Only the clicked id is added or removed, so the other ids in the list pass
          // through untouched.
          const marcado = camposObrigatorios.includes(id)
          // State is given in text and in aria-pressed as well, and the aria-label repeats the
          // field name because 'opcional' alone, heard on many rows, would not say which field it
          // belongs to.
          return (
            <li key={id} className="flex flex-wrap items-center gap-x-4 gap-y-1 py-2">
              <div className="min-w-0 flex-1 basis-56">
                <p className="text-sm font-medium text-slate-900">{rotulo}</p>
                <p className="text-xs text-slate-600">
                  {ajuda}
                  {soParaFuncoes.length > 0 && ` Só para: ${soParaFuncoes.join(', ')}.`}
                </p>
              </div>
              {porLei ? (
                <Botao variante="escritorio" disabled icone={<Lock aria-hidden size={14} />} className="text-red-700">
                  exigido por lei
                </Botao>
              ) : (
                <Botao
                  variante="escritorio"
                  aria-pressed={marcado}
                  aria-label={`${rotulo}: ${marcado ? 'obrigatório' : 'opcional'}`}
                  onClick={() =>
                    mudar({
                      camposObrigatorios: marcado
                        ? camposObrigatorios.filter(c => c !== id)
                        : [...camposObrigatorios, id],
                    })
                  }
                >
                  {marcado ? '✓ obrigatório' : 'opcional'}
                </Botao>
              )}
            </li>
          )
        })}
      </ul>
      <LinhaDeMarcar
        checked={form.pedeDadosDoRecibo}
        aoMudar={pedeDadosDoRecibo => mudar({ pedeDadosDoRecibo })}
        detalhe={`O NIT, se é MEI e se já paga o INSS noutro lugar: com eles, o recibo das diárias sai com o desconto certo (só com a ${NOME_DA_CENTRAL_CONTABIL} ativa).`}
      >
        Perguntar no link de cadastro os dados do recibo
      </LinhaDeMarcar>
      <p className="text-sm text-slate-600">
        Nome, CPF, telefone, funções e chave PIX são obrigatórios <strong>sempre</strong> — sem eles não há cadastro,
        escala nem pagamento.
      </p>
      <NotaDoFormulario>
        <strong>Campo em falta nunca barra ninguém.</strong> Quando a pessoa abrir o link de disponibilidade, ela vê o
        que falta e preenche <strong>na própria tela</strong>, com o rosto que ela já usou para se identificar. No
        check-in do evento não aparece nada.
      </NotaDoFormulario>
    </SecaoDaPagina>
  )
}

/**
 * Edits the company's own questions through a repeatable list. The box for options exists only for
 * 'escolha' and 'multipla', and its error is looked up under 'opcoes:' plus the question id, so
 * the key built in errosDoCadastro must keep that form. Although soParaFuncoes is an array, the
 * select shows its first entry and writes either one name or an empty array, which stands for
 * 'Todas'.
 */
function CamposDoAmbiente({ form, mudar, erros }: PropsDaParte & { erros: ErrosPorCampo<string> }) {
  // Options are split by line while typing and cleaned only on leaving the box: trimming on each
  // key would remove the empty line that Enter has just opened. Lines 'P', ' M ', an empty one and
  // 'G' become ['P', 'M', 'G'] on blur. A question without the ativo field counts as asked, since
  // only false clears 'Perguntar'; that switch stops the question without deleting it. Blank job
  // names are left out of the function choices, because a job just added is still an empty string.
  return (
    <SecaoDaPagina className="flex flex-col gap-3">
      <div>
        <h3 className="text-sm font-semibold text-slate-900">Campos a mais</h3>
        <p className="mt-0.5 text-sm text-slate-600">Perguntas da sua empresa, no cadastro e na atualização.</p>
      </div>
      <ListaRepetivel
        itens={form.camposCadastro}
        mudar={camposCadastro => mudar({ camposCadastro })}
        novo={campoNovo}
        rotuloDeAdicionar="Campo"
        vazio="Nenhum campo a mais."
        titulo={(campo, posicao) => campo.rotulo || `Campo ${posicao}`}
        campos={(campo, mudarCampo) => (
          <>
            <CampoForm label="Pergunta">
              <CampoTexto maxLength={120} value={campo.rotulo} aoMudar={rotulo => mudarCampo({ rotulo })} />
            </CampoForm>
            <CampoForm label="Resposta">
              <Selecao value={campo.tipo} opcoes={TIPOS} aoEscolher={tipo => mudarCampo({ tipo })} />
            </CampoForm>
            <CampoForm label="Só para a função">
              <Selecao
                value={campo.soParaFuncoes?.[0] ?? ''}
                vazio="Todas"
                opcoes={form.funcoes.filter(f => f.trim())}
                aoEscolher={funcao => mudarCampo({ soParaFuncoes: funcao ? [funcao] : [] })}
              />
            </CampoForm>
            <CampoForm label="Ajuda">
              <CampoTexto maxLength={240} value={campo.ajuda ?? ''} aoMudar={ajuda => mudarCampo({ ajuda })} />
            </CampoForm>
            {(campo.tipo === 'escolha' || campo.tipo === 'multipla') && (
              <CampoForm label="Opções, uma por linha" error={erros[`opcoes:${campo.id}`]} className={CAMPO_INTEIRO}>
                <CaixaDeTexto
                  rows={3}
                  value={(campo.opcoes ?? []).join('\n')}
                  aoMudar={texto => mudarCampo({ opcoes: texto.split('\n') })}
                  onBlur={() => mudarCampo({ opcoes: (campo.opcoes ?? []).map(o => o.trim()).filter(Boolean) })}
                />
              </CampoForm>
            )}
            <LinhaDeMarcar checked={campo.obrigatorio} aoMudar={obrigatorio => mudarCampo({ obrigatorio })}>
              Obrigatório
            </LinhaDeMarcar>
            <LinhaDeMarcar checked={campo.ativo !== false} aoMudar={ativo => mudarCampo({ ativo })}>
              Perguntar
            </LinhaDeMarcar>
          </>
        )}
      />
    </SecaoDaPagina>
  )
}

/**
 * Draws one section per entry of PAGINAS, with the texts of TEXTOS_DOS_LINKS that belong to it.
 * The boxes come from that table, so a new text with a known pagina appears here without changes
 * to this component. It returns an array of sections and no wrapper, so they become direct
 * children of the page's column and take its spacing.
 */
const TextosDosLinks = ({ form, mudar }: PropsDaParte) =>
  PAGINAS.map(([pagina, titulo]) => (
    <SecaoDaPagina key={pagina} className="flex flex-col gap-4">
      <h3 className="text-sm font-semibold text-slate-900">{titulo}</h3>
      {Object.entries<TextoDoLink>(TEXTOS_DOS_LINKS)
        .filter(([, texto]) => texto.pagina === pagina)
        .map(([id, { rotulo, ajuda, linhas = 1, padrao }]) => {
          // Object.entries types its keys as plain strings. The cast gives back the key type, and
          // holds because the entries come from TEXTOS_DOS_LINKS itself.
          const chave = id as ChaveDoTexto
          // Serves both typing and the return to the default. The other texts are copied first
          // because textos is sent whole: without the spread, editing one text would send an
          // object with that text alone.
          const trocar = (texto: string) => mudar({ textos: { ...form.textos, [chave]: texto } })
          // The 'texto padrão' button appears only while the draft differs from the default, by
          // exact comparison, so even one extra space brings it up. Pressing it changes just the
          // draft; the links keep the saved text until 'Salvar'.
          return (
            <div key={id} className="flex flex-col items-start gap-1">
              <CampoForm label={rotulo} hint={ajuda} className="w-full">
                <CaixaDeTexto rows={linhas} maxLength={1000} value={form.textos[chave]} aoMudar={trocar} />
              </CampoForm>
              {form.textos[chave] !== padrao && (
                <Botao variante="fantasma" aria-label={`texto padrão: ${rotulo}`} onClick={() => trocar(padrao)}>
                  texto padrão
                </Botao>
              )}
            </div>
          )
        })}
    </SecaoDaPagina>
  ))

/** Os cargos, as palavras dos links e o que se pergunta a quem se cadastra: salvam-se juntos. */
export function AjustesDoCadastro({ cfg }: PropsDosAjustes) {
  // Here gravando feeds the save bar and the question on leaving, while the fieldset is locked by
  // podeMudar alone.
  const { podeMudar, gravar, gravando } = useGravarConfig()
  // The form is derived from cfg on each render and given to the hook, which returns the draft,
  // the state at opening and whether they differ. Keep edits going through mudar, since alterado
  // drives both the save bar and the question on leaving the page.
  const { form, aoAbrir, alterado, mudar, descartar } = useRascunhoAoVivo(formularioDoCadastro(cfg))
  // Errors are worked out from the current draft. The results are read by key: 'funcoes' under the
  // job names and 'opcoes:' plus an id under a question's options, so a new check also needs a
  // place on the page that reads its key.
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoCadastro(form))
  // Without this, leaving the page would lose unsaved edits silently, as nothing is written before
  // the save button.
  usePerguntaAoSair({ alterada: alterado, salvando: gravando })

  // Saves the whole page at once: check, write, then drop the draft. The order matters, because
  // the draft is the only copy of what was typed until the write succeeds.
  async function aoSalvar() {
    // A true result means there are errors to show, so nothing is sent and the draft stays for
    // correction.
    if (cobrarErros()) return
    // The result tells success from failure, so the line that drops the draft does not need a try
    // block around the save.
    const salvou = await gravar(async () => {
      // Receives the opening state as well as the draft, so what the person changed can be told
      // from what was already there. Passing the current cfg in place of aoAbrir would lose that
      // starting point if the config had changed in the meantime.
      await gravarCadastro(aoAbrir, form)
      return 'Salvo! Os links públicos já estão com o texto novo.'
    }, 'salvar')
    // Only after a successful save is the draft dropped, and the page goes back to following cfg.
    // After a failure the edits stay on screen and can be sent again.
    if (salvou) descartar()
  }

  // Job names are plain strings that may be empty or equal while being edited, so the row position
  // serves as key; the inputs take their value from form, so removing a row redraws the rest
  // correctly. Changes use with and toSpliced, which return new arrays: removing position 1 from
  // ['A', 'B', 'C'] gives ['A', 'C'] and leaves the former list as it was. The hint inserts
  // VIGILANTE from the shared constant, since the CNV rule goes by that exact name and a reworded
  // job would not match it.
  return (
    <fieldset disabled={!podeMudar} className="flex min-w-0 flex-col gap-4">
      <SecaoDaPagina className="flex flex-col gap-3">
        <GrupoForm
          label="Cargos"
          error={erros.funcoes}
          hint={`O que a pessoa pode escolher ao se cadastrar, e as funções das vagas. É pelo nome "${VIGILANTE}" que o sistema cobra a CNV e a reciclagem.`}
        >
          <div className="flex flex-col gap-2">
            <div className="grid gap-2 sm:grid-cols-2 xl:grid-cols-3">
              {form.funcoes.map((funcao, i) => (
                <div key={i} className="flex items-center gap-1">
                  <CampoTexto
                    aria-label={`Cargo ${i + 1}`}
                    maxLength={60}
                    value={funcao}
                    aoMudar={novo => mudar({ funcoes: form.funcoes.with(i, novo) })}
                  />
                  <BotaoRemover
                    aria-label={`Remover: ${funcao || `cargo ${i + 1}`}`}
                    onClick={() => mudar({ funcoes: form.funcoes.toSpliced(i, 1) })}
                  />
                </div>
              ))}
            </div>
            <BotaoAdicionar onClick={() => mudar({ funcoes: [...form.funcoes, ''] })}>Cargo</BotaoAdicionar>
          </div>
        </GrupoForm>
      </SecaoDaPagina>
      <OQueOCadastroExige form={form} mudar={mudar} />
      <CamposDoAmbiente form={form} mudar={mudar} erros={erros} />
      <TextosDosLinks form={form} mudar={mudar} />
      <div className="cartao">
        <BarraDeSalvar
          rotulo="Salvar"
          mudou={alterado}
          salvando={gravando}
          podeGravar={podeMudar}
          aoSalvar={() => void aoSalvar()}
          aoDescartar={descartar}
        />
      </div>
    </fieldset>
  )
}
