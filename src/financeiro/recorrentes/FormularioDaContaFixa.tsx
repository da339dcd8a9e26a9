import { useState } from 'react'
import { ehMes, mesAnterior } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { addItem, updateItem } from '@/data/gravacao/itens'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { useEmpresa } from '@/sessao/empresa'
import { CamposDaClassificacao } from '../pagar/lancar/CamposDaClassificacao'
import { CamposDoFornecedor } from '../pagar/lancar/CamposDoFornecedor'
import { SeletorDaEmpresa } from '../pagar/seletores'
import { naoConsegui } from './acoes'
import { classificacaoDe, erroDoFim } from './modelo'
import type { ContaFixa } from './tipos'

const rascunhoDe = (conta: Partial<ContaFixa>) => ({
  ...classificacaoDe(conta),
  descricao: conta.descricao ?? '',
  fornecedorId: conta.fornecedorId ?? '',
  fornecedorNome: conta.fornecedorNome ?? '',
  empresaId: conta.empresaId ?? '',
  valorCentavos: conta.valorCentavos ?? 0,
  diaVencimento: String(conta.diaVencimento ?? 10),
  periodicidadeMeses: String(conta.periodicidadeMeses ?? 1),
  vigenciaInicio: conta.vigenciaInicio ?? hoje().slice(0, 7),
  vigenciaFim: conta.vigenciaFim ?? '',
  valorEstimado: !!conta.valorEstimado,
  observacao: conta.observacao ?? '',
})

type Rascunho = ReturnType<typeof rascunhoDe>

function modeloDe(form: Rascunho): Omit<ContaFixa, 'id'> {
  const vigenciaInicio = ehMes(form.vigenciaInicio) ? form.vigenciaInicio : hoje().slice(0, 7)
  if (!form.descricao.trim()) throw new Error('Descreva a conta.')
  if (form.valorCentavos <= 0) throw new Error('Informe o valor.')
  const erro = erroDoFim(form.vigenciaFim, vigenciaInicio)
  if (erro) throw new Error(erro)
  return {
    ...form,
    vigenciaInicio,
    descricao: form.descricao.trim(),
    fornecedorNome: form.fornecedorNome.trim(),
    diaVencimento: form.diaVencimento ? Math.min(31, Math.max(1, Math.round(Number(form.diaVencimento)))) : 10,
    periodicidadeMeses: Math.max(1, Math.round(Number(form.periodicidadeMeses))),
  }
}

export function FormularioDaContaFixa({ conta, aoFechar }: { conta?: ContaFixa; aoFechar: () => void }) {
  const { empresaSelecionada } = useEmpresa()
  const [form, setForm] = useState(() => rascunhoDe(conta ?? { empresaId: empresaSelecionada }))
  const mudar = (campos: Partial<Rascunho>) => setForm(antes => ({ ...antes, ...campos }))
  const texto = (campo: Exclude<keyof Rascunho, 'valorEstimado'>) => ({
    value: form[campo],
    onChange: ({ target }: { target: { value: string } }) => mudar({ [campo]: target.value }),
  })

  async function gravar() {
    const modelo = modeloDe(form)
    const gravando = conta
      ? updateItem('contas_fixas', conta.id, modelo)
      : addItem('contas_fixas', { ...modelo, ativo: true })
    await gravando.catch(naoConsegui('gravar'))
    return conta ? 'Conta fixa atualizada!' : 'Conta fixa criada — já entra na projeção do caixa.'
  }

  return (
    <JanelaDeAcao
      size="lg"
      title={conta ? 'Editar a conta recorrente' : 'Nova conta recorrente'}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Salvar', oQueSeFazia: 'gravar', fazer: gravar }}
    >
      <CampoForm label="Descrição" required>
        <CampoTexto maxLength={280} {...texto('descricao')} />
      </CampoForm>
      <GradeDoFormulario>
        <CamposDoFornecedor form={form} mudar={({ fornecedorDocumento: _, ...campos }) => mudar(campos)} />
        <CampoForm label="Empresa que deve">
          <SeletorDaEmpresa value={form.empresaId} onChange={empresaId => mudar({ empresaId })} />
        </CampoForm>
      </GradeDoFormulario>
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <CampoForm label="Valor" required>
          <CampoDinheiro valueCents={form.valorCentavos} onChangeCents={valorCentavos => mudar({ valorCentavos })} />
        </CampoForm>
        <CampoForm label="Dia do vencimento">
          <CampoTexto type="number" min={1} max={31} {...texto('diaVencimento')} />
        </CampoForm>
        <CampoForm label="A cada quantos meses">
          <CampoTexto type="number" min={1} {...texto('periodicidadeMeses')} />
        </CampoForm>
        <CampoForm label="Primeiro mês">
          <CampoMes valor={form.vigenciaInicio} aoMudar={vigenciaInicio => mudar({ vigenciaInicio })} />
        </CampoForm>
        <CampoForm label="Até quando" hint="Vazio: sem fim.">
          <CampoMes
            vazio="Sem fim"
            de={form.vigenciaInicio || undefined}
            ate={mesAnterior(hoje().slice(0, 7), -120)}
            valor={form.vigenciaFim}
            aoMudar={vigenciaFim => mudar({ vigenciaFim })}
          />
        </CampoForm>
      </GradeDoFormulario>
      <LinhaDeMarcar
        checked={form.valorEstimado}
        onChange={valorEstimado => mudar({ valorEstimado })}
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
