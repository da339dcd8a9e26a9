/*
 * Edits one recurring bill model, or creates one when no model is given. The fields share a single
 * draft that starts from rascunhoDaContaFixa, and each change merges into it. Saving first checks
 * the draft for errors, then sends it to gravarContaFixa together with the saved state from
 * useRascunho. The presence of conta also decides the titles, the hints and the repeated-months
 * warning.
 */
import { mesAnterior } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { useEmpresa } from '@/sessao/empresa'
import { CamposDaClassificacao } from '../pagar/lancar/CamposDaClassificacao'
import { CamposDoFornecedor } from '../pagar/lancar/CamposDoFornecedor'
import { SeletorDaEmpresa } from '../pagar/seletores'
import { AvisoDosMesesRepetidos } from './AvisoDosMesesRepetidos'
import {
  errosDaContaFixa,
  gravarContaFixa,
  modeloDe,
  type RascunhoDaContaFixa,
  rascunhoDaContaFixa,
} from './gravarContaFixa'
import type { ContaFixa } from './tipos'

export function FormularioDaContaFixa({ conta, aoFechar }: { conta?: ContaFixa; aoFechar: () => void }) {
  const { empresaDoQueSeLanca } = useEmpresa()
  // A new model starts with only the company filled in by the caller; rascunhoDaContaFixa receives
  // that partial object in place of a full model.
  const rascunho = useRascunho(() => rascunhoDaContaFixa(conta ?? { empresaId: empresaDoQueSeLanca }))
  const { form, salvo } = rascunho
  // Merges into the draft handed to the callback, not into the form of this render, so changes
  // made close together do not undo one another.
  const mudar = (campos: Partial<RascunhoDaContaFixa>) => rascunho.mudar(antes => ({ ...antes, ...campos }))
  // Binds a field by name for inputs that use value. valorEstimado is excluded because its control
  // uses checked. What is typed enters the draft as text, even in number inputs: day 10 arrives as
  // '10'.
  const texto = (campo: Exclude<keyof RascunhoDaContaFixa, 'valorEstimado'>) => ({
    value: form[campo],
    onChange: ({ target }: { target: { value: string } }) => mudar({ [campo]: target.value }),
  })

  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDaContaFixa(form))

  // Pending errors stop the save before anything is written. An undefined id means creation, and
  // the returned text differs accordingly.
  async function gravar() {
    if (cobrarErros()) return
    await gravarContaFixa(conta?.id, form, salvo)
    return conta ? 'Conta fixa atualizada!' : 'Conta fixa criada — já entra na projeção do caixa.'
  }

  // Changing the supplier also clears the document number, which would otherwise remain from the
  // previous one. The negative count given to mesAnterior moves forward, so in May 2026 the last
  // month offered is May 2036. The repeated-months warning gets a model rebuilt from the draft on
  // each render, so it follows the fields as they change; an existing model does not show it.
  return (
    <JanelaDeAcao
      size="lg"
      title={conta ? 'Editar a conta recorrente' : 'Nova conta recorrente'}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Salvar', oQueSeFazia: 'gravar', fazer: gravar }}
    >
      <CampoForm label="Descrição" required error={erros.descricao}>
        <CampoTexto maxLength={280} {...texto('descricao')} />
      </CampoForm>
      <GradeDoFormulario>
        {/* O CNPJ que veio do lançamento era do fornecedor de antes. */}
        <CamposDoFornecedor form={form} mudar={campos => mudar({ ...campos, fornecedorDocumento: '' })} />
        <CampoForm label="Empresa que deve">
          <SeletorDaEmpresa value={form.empresaId} aoMudar={empresaId => mudar({ empresaId })} />
        </CampoForm>
      </GradeDoFormulario>
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <CampoForm label="Valor" required error={erros.valorCentavos}>
          <CampoDinheiro valueCents={form.valorCentavos} aoMudar={valorCentavos => mudar({ valorCentavos })} />
        </CampoForm>
        <CampoForm label="Dia do vencimento">
          <CampoTexto type="number" min={1} max={31} {...texto('diaVencimento')} />
        </CampoForm>
        <CampoForm label="A cada quantos meses">
          <CampoTexto type="number" min={1} {...texto('periodicidadeMeses')} />
        </CampoForm>
        <CampoForm
          label="Primeiro mês"
          hint={
            !conta &&
            'Lança-se do mês atual em diante. Se a conta dele já está em Contas a Pagar, comece pelo seguinte.'
          }
        >
          <CampoMes valor={form.vigenciaInicio} aoMudar={vigenciaInicio => mudar({ vigenciaInicio })} />
        </CampoForm>
        <CampoForm label="Até quando" hint="Vazio: sem fim." error={erros.vigenciaFim}>
          <CampoMes
            vazio="Sem fim"
            de={form.vigenciaInicio || undefined}
            ate={mesAnterior(hoje().slice(0, 7), -120)}
            valor={form.vigenciaFim}
            aoMudar={vigenciaFim => mudar({ vigenciaFim })}
          />
        </CampoForm>
      </GradeDoFormulario>
      {!conta && <AvisoDosMesesRepetidos modelo={modeloDe(form)} />}
      <LinhaDeMarcar
        checked={form.valorEstimado}
        aoMudar={valorEstimado => mudar({ valorEstimado })}
        detalhe="Luz, água, telefone: cada lançamento avisa para conferir o boleto."
      >
        O valor é uma estimativa
      </LinhaDeMarcar>
      <CamposDaClassificacao form={form} mudar={mudar} />
      <CampoForm label="Observação">
        <CaixaDeTexto rows={2} maxLength={2000} {...texto('observacao')} />
      </CampoForm>
    </JanelaDeAcao>
  )
}
