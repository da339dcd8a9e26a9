/*
 * Edits or creates one row of the table of daily values, either general or for a single post. The
 * row received fills a draft once, the fields change that draft through one merging function, and
 * saving goes through validation, then the id, then the write. The draft's id is what separates an
 * edit from a creation all along the way. The window closes itself after a write that succeeded.
 */
import { useState } from 'react'
import { postosAtivos } from '@/cadastro/organizacao/situacaoDoPosto'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Janela } from '@/data/ui/janelas/Janela'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { usuarioAtual } from '@/sessao/atual'
import { motivoDoErro } from '@/sessao/erros/frases'
import type { Posto, ValorDoExtraNaTabela } from '../tipos'
import { errosDoValorDoExtra, type FormularioDoValorDoExtra, idDoValorDoExtra, valorParaGravar } from './valorDoExtra'

/**
 * Marks the option of typing a function by hand. It lives only in the select: escolherFuncao turns
 * it into an empty text, so it does not reach the draft.
 */
const OUTRA = '__outra__'
const NIVEIS = { geral: 'Tabela geral', posto: 'Só num posto' }

interface Props {
  /** Sem id, é uma linha nova. */
  linha: Partial<ValorDoExtraNaTabela>
  /**
   * The whole table, not just this row, because both the validation and the choice of the id look
   * at the other rows.
   */
  tabela: readonly ValorDoExtraNaTabela[]
  postos: readonly Posto[]
  funcoes: readonly string[]
  nomeDoPosto: (posto: Posto) => string
  aoFechar: () => void
}

export function JanelaDoValor({ linha, tabela, postos, funcoes, nomeDoPosto, aoFechar }: Props) {
  // A row without ativo counts as in use; only an explicit false unticks the box. The level is not
  // read from the row but derived from it: with a postoId it is posto, without one geral. An empty
  // row therefore starts as general, in use and with 0 cents.
  const {
    form,
    salvo,
    mudar: setForm,
  } = useRascunho<FormularioDoValorDoExtra>(() => ({
    id: linha.id,
    nivel: linha.postoId ? 'posto' : 'geral',
    postoId: linha.postoId ?? '',
    funcao: linha.funcao ?? '',
    valorCentavos: linha.valorCentavos ?? 0,
    ativo: linha.ativo !== false,
  }))
  // A saved function that is not among the options opens in the typed field, otherwise the select
  // would have nothing to show for it. The comparison is exact, so a different spelling also opens
  // there. This is decided on mounting and afterwards changes only through escolherFuncao.
  const [digitando, setDigitando] = useState(!!form.funcao && !funcoes.includes(form.funcao))
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoValorDoExtra(form, tabela))
  const { gravar, gravando: salvando } = useGravacao({
    frase: erro => `Não gravou: ${motivoDoErro(erro)}. Tente de novo.`,
  })
  // Merges into the form of the current render. Two calls in the same event would both start from
  // that form and the second would undo the first, so fields that change together must go in one
  // call.
  const mudar = (mudanca: Partial<FormularioDoValorDoExtra>) => setForm({ ...form, ...mudanca })

  function escolherFuncao(escolhida: string) {
    setDigitando(escolhida === OUTRA)
    // Choosing to type clears the previous function, so that the required field starts empty and
    // the old name is not saved by oversight.
    mudar({ funcao: escolhida === OUTRA ? '' : escolhida })
  }

  async function salvar() {
    // A truthy answer means there are errors to show, and nothing is written.
    if (cobrarErros()) return
    const novo = valorParaGravar(form)
    const id = idDoValorDoExtra(form, tabela)
    const gravou = await gravar(async () => {
      // On an edit, the before and after sides both pass through valorParaGravar, so they have the
      // same shape and can be compared field by field. A new row has an empty before side and asks
      // for creation. The name of who saves goes apart from the comparison, as null when there is
      // no user or the name is empty.
      await gravarEdicao('extras_tabela', id, form.id ? valorParaGravar(salvo) : {}, novo, {
        criar: !form.id,
        sempre: { por: usuarioAtual()?.nome || null },
      })
      return 'Valor gravado.'
    })
    // Without a truthy result the window stays open with what was typed.
    if (gravou) aoFechar()
  }

  // Going back to the general table hides the post but keeps it in the draft, so switching again
  // brings it back; valorParaGravar receives the level together with it. The function error
  // appears under one field at a time, the select or the typed name, whichever is in use. The
  // row's own post is passed to postosAtivos along with the list.
  return (
    <Janela
      open
      aoFechar={aoFechar}
      title={linha.id ? 'Editar o valor' : 'Novo valor'}
      principal={{ rotulo: 'Gravar o valor', gravando: salvando, aoClicar: salvar }}
    >
      <div className="flex flex-col gap-4">
        <Segmentos rotulo="Onde vale" valor={form.nivel} opcoes={NIVEIS} aoMudar={nivel => mudar({ nivel })} />
        {form.nivel === 'posto' && (
          <CampoForm label="Posto" required error={erros.postoId} hint="Neste posto, vale mais que a tabela geral.">
            <SelecaoComBusca
              value={form.postoId}
              aoEscolher={postoId => mudar({ postoId })}
              vazio="Escolha…"
              opcoes={postosAtivos(postos, linha.postoId).map(posto => ({ id: posto.id, nome: nomeDoPosto(posto) }))}
            />
          </CampoForm>
        )}
        <CampoForm label="Função" required error={!digitando && erros.funcao}>
          <SelecaoComBusca
            value={digitando ? OUTRA : form.funcao}
            ordenar={false}
            aoEscolher={escolherFuncao}
            vazio="Escolha…"
            opcoes={funcoes}
          >
            <option value={OUTRA}>Outra função…</option>
          </SelecaoComBusca>
        </CampoForm>
        {digitando && (
          <CampoForm label="Nome da função" required error={erros.funcao}>
            <CampoTexto value={form.funcao} maxLength={80} aoMudar={funcao => mudar({ funcao })} />
          </CampoForm>
        )}
        <CampoForm
          label="Valor da diária"
          required
          error={erros.valorCentavos}
          hint="Os extras já lançados com valor não mudam."
        >
          <CampoDinheiro valueCents={form.valorCentavos} aoMudar={valorCentavos => mudar({ valorCentavos })} />
        </CampoForm>
        <LinhaDeMarcar
          checked={form.ativo}
          aoMudar={ativo => mudar({ ativo })}
          detalhe="Desmarcada, a linha fica guardada e não conta."
        >
          Em uso
        </LinhaDeMarcar>
      </div>
    </Janela>
  )
}
