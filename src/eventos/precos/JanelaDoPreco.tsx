/*
 * Form window that creates, edits or duplicates a price model. The given row, or the defaults when
 * there is none, fills a draft; the fields change that draft, and the errors and the margin
 * warning are worked out from it on each render. Saving stops on errors, then either writes over
 * the row or adds another, and closes the window only when the write succeeded.
 */
import type { ClienteDeEvento } from '@/cadastro/clienteDeEvento'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem } from '@/data/gravacao/itens'
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Janela } from '@/data/ui/janelas/Janela'
import type { PrecoDeEvento } from '../tipos'
import { avisoDaMargem, errosDoPreco, formularioDoPreco, precoParaGravar } from './formularioDoPreco'

interface Props {
  /**
   * Null for a new model. A row without copia is the one that will be written over.
   */
  preco: PrecoDeEvento | null
  /** Parte dos valores da linha, mas grava outra. */
  copia?: boolean
  funcoes: readonly string[]
  clientes: readonly ClienteDeEvento[]
  aoFechar: () => void
}

/**
 * The first item of each entry is a field name of the form; as const keeps it literal, so
 * form[nome] stays typed.
 */
const VALORES = [
  ['diariaCentavos', 'Quanto se paga', 'A diária de cada pessoa.'],
  ['cobradoCentavos', 'Quanto se cobra', 'Do contratante, por pessoa.'],
  ['refeicaoCentavos', 'Refeição', undefined],
  ['comissaoCentavos', 'Comissão', undefined],
] as const

export function JanelaDoPreco({ preco, copia, funcoes, clientes, aoFechar }: Props) {
  const { form, mudar, salvo, alterado } = useRascunho(() => formularioDoPreco(preco))
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoPreco(form))
  const { gravar, gravando } = useGravacao()
  const notify = useToast()
  // Merges the change into the draft as it was before, so setting one field keeps the others.
  const campo = (mudanca: Partial<typeof form>) => mudar(antes => ({ ...antes, ...mudanca }))
  const margem = avisoDaMargem(form)
  // errosDoPreco answers for two of the four amounts; the wider type lets the loop look up any of
  // them, with undefined for meal and commission.
  const errosDosValores: Partial<Record<string, typeof erros.diariaCentavos>> = erros

  async function salvar() {
    if (cobrarErros()) return
    // A poor margin is only a warning: the notice appears and the write goes on.
    if (margem) notify(margem, 'error')
    const agora = precoParaGravar(form)
    // The earlier state passes through precoParaGravar too, so both sides compare in the same
    // shape, with the label trimmed and no client as null. That function sets ativo to true, so
    // the row's real value is put back on the earlier side; otherwise reactivating a switched-off
    // row would not show as a change.
    const feito = await gravar(async () => {
      if (preco && !copia)
        await gravarEdicao('eventos_precos', preco.id, { ...precoParaGravar(salvo), ativo: preco.ativo }, agora)
      else await addItem('eventos_precos', agora)
      return 'Modelo salvo — já aparece ao montar o evento.'
    }, 'salvar o modelo')
    // After a failed write the window stays open with what was typed.
    if (feito) aoFechar()
  }

  // The draft's own role is added to the options, so a model whose role has left funcoes still
  // shows it; the Set avoids listing it twice.
  return (
    <Janela
      open
      title={preco && !copia ? `Preço de ${preco.funcao}` : 'Novo preço'}
      alterada={alterado}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Salvar', gravando, aoClicar: salvar }}
    >
      <div className="flex flex-col gap-4">
        <GradeDoFormulario>
          <CampoForm label="Função">
            <Selecao
              value={form.funcao}
              opcoes={[...new Set([form.funcao, ...funcoes])]}
              aoEscolher={funcao => campo({ funcao })}
            />
          </CampoForm>
          <CampoForm label="Variação" hint="Separa dois preços da mesma função.">
            <CampoTexto maxLength={60} value={form.rotulo} aoMudar={rotulo => campo({ rotulo })} />
          </CampoForm>
          {VALORES.map(([nome, rotulo, ajuda]) => (
            <CampoForm
              key={nome}
              label={rotulo}
              hint={ajuda}
              required={nome === 'diariaCentavos' || nome === 'cobradoCentavos'}
              error={errosDosValores[nome]}
            >
              <CampoDinheiro valueCents={form[nome]} aoMudar={centavos => campo({ [nome]: centavos })} />
            </CampoForm>
          ))}
          <CampoForm label="Contratante" hint="Só aparece nos eventos das casas dele.">
            <Selecao
              value={form.clienteId}
              vazio="Todos"
              opcoes={clientes}
              ordenar
              aoEscolher={clienteId => campo({ clienteId })}
            />
          </CampoForm>
        </GradeDoFormulario>
        {margem && <AvisoEmLinha>{margem}</AvisoEmLinha>}
      </div>
    </Janela>
  )
}
