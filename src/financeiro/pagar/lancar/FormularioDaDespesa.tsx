/*
 * Dialog that launches, edits or only shows one expense. The panels read the draft in `form` and
 * send patches to it, while repetition and attachment are kept apart. Saving first collects the
 * errors, then turns the draft into an edited or a new launch and hands it to `gravarLancamento`.
 * Once money has gone out, some fields lock and the paper reader and duplicate warnings disappear.
 * The classification fields give way to the split editor as soon as the draft has parts.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { useState } from 'react'
import { CampoDeAnexo } from '@/data/arquivos/CampoDeAnexo'
import { type Despesa, valorEstaPreso } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { atorPode } from '@/sessao/permissoes/ator'
import { lancaDespesas } from '../../direitos'
import { HistoricoDoLancamento } from '../../lixeira/HistoricoDoLancamento'
import { FotosDoComprovanteDoCampo } from '../../reembolsar/FotosDoComprovanteDoCampo'
import { comOQueSeDeve, desceAoPago, jaPagoDaConta, recusaDoQueDesce } from '../descerAoPago'
import { SeletorDaEmpresa } from '../seletores'
import { AvisosDeDuplicidade } from './AvisosDeDuplicidade'
import { CamposDaClassificacao } from './CamposDaClassificacao'
import { CamposDaRepeticao } from './CamposDaRepeticao'
import { CamposDoFornecedor } from './CamposDoFornecedor'
import { EditorDoRateio } from './EditorDoRateio'
import { gravarLancamento } from './gravarLancamento'
import { LerDoPapel } from './LerDoPapel'
import { PagamentosDaConta } from './PagamentosDaConta'
import {
  contasAProcurar,
  errosDoLancamento,
  lancamentoEditado,
  lancamentoNovo,
  type RascunhoDaDespesa,
  rascunhoDe,
  SEM_REPETICAO,
} from './rascunho'

/**
 * Suggestions only: a saved method outside this list is added to the options, so opening the
 * expense does not lose it. The Set removes the repetition when it is already here.
 */
const FORMAS = ['Boleto', 'Pix', 'Transferência', 'Débito automático', 'Cartão', 'Dinheiro']

/**
 * The first part takes the odd cent: 10001 becomes 5001 and 5000, so the parts always close the
 * total.
 */
function emDuasPartes({ categoriaId, postoId, centroCustoId, valorCentavos }: RascunhoDaDespesa) {
  // Repeats the category but leaves the destination open for the person to choose. Parts use null
  // where the draft uses ''.
  const segunda = {
    categoriaId: categoriaId || null,
    postoId: null,
    centroCustoId: null,
    centavos: Math.floor(valorCentavos / 2),
  }
  const destino = { postoId: postoId || null, centroCustoId: centroCustoId || null }
  // The order of the spreads matters: the destination and the larger half must come after
  // `segunda` to replace its values.
  return [{ ...segunda, ...destino, centavos: valorCentavos - segunda.centavos }, segunda]
}

/** Sem `despesa`, lança uma nova. */
export function FormularioDaDespesa({ despesa, aoFechar }: { despesa?: Despesa; aoFechar: () => void }) {
  const notificar = useToast()
  const { empresaDoQueSeLanca } = useEmpresa()
  const { ator } = useAuth()
  // Keeps the expense as it was when the dialog opened; a newer copy arriving by props does not
  // change the base under what is being typed.
  const [guardada] = useState(despesa)
  // Undefined for a new expense. The draft, the locks and the launch start from this version,
  // while `emParte` looks at the stored one.
  const editada = guardada && comOQueSeDeve(guardada)
  // Generated once, so a second attempt after a failed save carries the same id.
  const [id] = useState(() => editada?.id ?? novoId())
  const [form, setForm] = useState(() => rascunhoDe(editada ?? { empresaId: empresaDoQueSeLanca }))
  const [repeticao, setRepeticao] = useState(SEM_REPETICAO)
  const [anexo, setAnexo] = useState<File | null>(null)
  // Merges into the latest draft, so two patches in the same event add up instead of the second
  // erasing the first.
  const mudar = (campos: Partial<RascunhoDaDespesa>) => setForm(antes => ({ ...antes, ...campos }))
  // Locks supplier name, document and company only where the saved expense had them; one left
  // empty can still be filled in.
  const presa = !!editada && valorEstaPreso(editada)
  // The exception to the lock: when the stored expense can still come down to what was paid, the
  // amount field stays open.
  const emParte = guardada && desceAoPago(guardada) ? guardada : null
  // Ties a text input to the draft field of the same name.
  const texto = (campo: 'descricao' | 'referencia' | 'fornecedorDocumento' | 'observacao') => ({
    value: form[campo],
    onChange: ({ target }: { target: { value: string } }) => mudar({ [campo]: target.value }),
  })

  const { erros, cobrarErros } = useErrosDoFormulario(() => {
    const doLancamento = errosDoLancamento(form, repeticao)
    // The draft's own complaint about the amount comes first; the limit on lowering it is
    // consulted only when there is none and the bill is partly paid.
    const valorCentavos = doLancamento.valorCentavos || (emParte && recusaDoQueDesce(emParte, form.valorCentavos))
    // Comes after the spread so the combined amount error replaces the first one.
    return { ...doLancamento, valorCentavos }
  })

  async function gravar() {
    if (cobrarErros()) return
    // Repetition enters only a new launch; an edit changes this one expense and does not show
    // those fields.
    const lancamento = editada ? lancamentoEditado(editada, form) : lancamentoNovo(id, form, repeticao)
    // The fixed `id` comes after the spread and prevails. `anexo` stays null when no new file was
    // chosen, and whatever the save returns goes to the dialog.
    return gravarLancamento({ ...lancamento, id, anexo, editada, notificar })
  }

  // Quem só consulta também a abre, pela linha dela ou por um link.
  const grava = !!ator && (editada ? lancaDespesas(ator) : atorPode(ator, 'inserir'))
  // `LerDoPapel` receives `setForm` itself because it sends a function of the previous draft, not
  // a patch. The split button is hidden when parts already exist or the expense has
  // `beneficioPedido`.
  return (
    <JanelaDeAcao
      size="lg"
      title={grava ? (editada ? 'Editar a despesa' : 'Nova despesa') : 'Despesa'}
      aoFechar={aoFechar}
      principal={grava && { rotulo: editada ? 'Salvar' : 'Lançar', oQueSeFazia: 'gravar a despesa', fazer: gravar }}
    >
      {presa ? (
        <Aviso gravidade="info">
          {emParte
            ? `Já saíram ${formatarCentavos(jaPagoDaConta(emParte))}: fornecedor e empresa não mudam mais. Se o resto foi descontado das pessoas e fica na empresa, baixe o valor até aí, e a conta fica paga.`
            : 'Já saiu dinheiro, ou a conta está num arquivo do banco: valor, fornecedor e empresa não mudam mais.'}
        </Aviso>
      ) : (
        <LerDoPapel form={form} mudar={setForm} />
      )}
      <CampoForm label="Descrição" required error={erros.descricao}>
        <CampoTexto maxLength={280} {...texto('descricao')} />
      </CampoForm>
      <GradeDoFormulario>
        <CamposDoFornecedor form={form} mudar={mudar} travado={presa && !!editada.fornecedorNome} />
        <CampoForm label="CNPJ ou CPF">
          <CampoTexto
            maxLength={30}
            disabled={presa && !!editada.fornecedorDocumento}
            {...texto('fornecedorDocumento')}
          />
        </CampoForm>
        <CampoForm label="Nº da nota ou do boleto">
          <CampoTexto maxLength={100} {...texto('referencia')} />
        </CampoForm>
        <CampoForm label="Empresa que deve">
          <SeletorDaEmpresa
            disabled={presa && !!editada.empresaId}
            value={form.empresaId}
            aoMudar={empresaId => mudar({ empresaId })}
          />
        </CampoForm>
        <CampoForm label="Forma de pagamento">
          <Selecao
            value={form.formaPagamento}
            aoEscolher={formaPagamento => mudar({ formaPagamento })}
            opcoes={[...new Set(['', ...FORMAS, form.formaPagamento])].map(forma => ({
              id: forma,
              nome: forma || 'Não informada',
            }))}
          />
        </CampoForm>
      </GradeDoFormulario>
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <CampoForm label="Valor" required error={erros.valorCentavos}>
          <CampoDinheiro
            disabled={presa && !emParte}
            valueCents={form.valorCentavos}
            aoMudar={valorCentavos => mudar({ valorCentavos })}
          />
        </CampoForm>
        <CampoForm label="Vencimento" required error={erros.dataVencimento}>
          <CampoData value={form.dataVencimento} aoMudar={dataVencimento => mudar({ dataVencimento })} />
        </CampoForm>
        <CampoForm label="Competência" hint="Vazia, vale o vencimento.">
          <CampoData value={form.dataCompetencia} aoMudar={dataCompetencia => mudar({ dataCompetencia })} />
        </CampoForm>
      </GradeDoFormulario>
      {!presa && <AvisosDeDuplicidade contas={contasAProcurar(form, repeticao)} editandoId={editada?.id} />}
      {form.rateio.length ? (
        <EditorDoRateio
          partes={form.rateio}
          totalCentavos={form.valorCentavos}
          erro={erros.rateio}
          aoMudar={rateio => mudar({ rateio })}
          aoDesfazer={() => mudar({ rateio: [] })}
        />
      ) : (
        <CamposDaClassificacao form={form} mudar={mudar} />
      )}
      {!form.rateio.length && !editada?.beneficioPedido && (
        <Botao variante="secundario" className="self-start" onClick={() => mudar({ rateio: emDuasPartes(form) })}>
          Dividir o valor
        </Botao>
      )}
      {!editada && (
        <CamposDaRepeticao
          form={form}
          repeticao={repeticao}
          erros={erros}
          mudar={campos => setRepeticao({ ...repeticao, ...campos })}
        />
      )}
      <CampoForm label="Observação">
        <CaixaDeTexto rows={2} maxLength={2000} {...texto('observacao')} />
      </CampoForm>
      <CampoDeAnexo urlAtual={editada?.anexoUrl} arquivoNovo={anexo} aoEscolher={setAnexo} />
      {!presa && (editada?.aprovadoPor || editada?.aprovacao1) && (
        <Aviso gravidade="info">
          Mudar valor, fornecedor, boleto, empresa ou setor devolve esta conta à fila de aprovação.
        </Aviso>
      )}
      {editada?.origemCampo && <FotosDoComprovanteDoCampo despesaCampoId={editada.origemCampo.despesaCampoId} />}
      {editada && <PagamentosDaConta despesa={editada} />}
      {editada && <HistoricoDoLancamento lancamento={editada} />}
    </JanelaDeAcao>
  )
}
