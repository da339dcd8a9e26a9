/*
 * Window that creates or edits one commission rule. The rule is opened into a draft form, each
 * field writes its change into that draft, and saving checks it, records it and closes the window.
 * Validation and recording live in salvarRegraDeComissao; what is kept here is which fields appear
 * and how the choices are assembled. A rule without a contract is the person's general one, and
 * some fields exist only for it.
 */
import type { Mes } from '@/data/calendario/dias'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoPercentual } from '@/data/ui/formulario/CampoPercentual'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Janela } from '@/data/ui/janelas/Janela'
import type { Contrato } from '@/faturamento/tipos'
import { abrirRegra, errosDaRegra, type FormularioDaRegra, salvarRegraDeComissao } from './salvarRegraDeComissao'
import { AO_DESLIGAR, BASES_DA_COMISSAO, type RegraDeComissao } from './tipos'

interface Props {
  /** Nula para criar uma. */
  regra: RegraDeComissao | null
  /** O das comissões que estão na tela. */
  mes: Mes
  vendedores: readonly { id: string; nome: string }[]
  /**
   * Handed to the validation along with the contracts, so the draft can be checked against the
   * rules that already exist.
   */
  regras: readonly RegraDeComissao[]
  contratos: readonly Contrato[]
  rotuloDoContrato: (contratoId: string) => string
  aoFechar: () => void
}

/**
 * Reads a number field as a whole number: "2.6" becomes 3, while empty or unreadable text becomes
 * 0 instead of NaN. It applies no minimum or maximum.
 */
const numero = (texto: string) => Math.round(Number(texto)) || 0

export function JanelaDaRegra({ regra, mes, vendedores, regras, contratos, rotuloDoContrato, aoFechar }: Props) {
  const { gravar, gravando } = useGravacao()
  // The draft is built from the rule received on opening. The page mounts this window only while
  // it is open, so each opening starts a new draft.
  const { form, mudar, alterado } = useRascunho(() => abrirRegra(regra))
  // For a new rule, editada is undefined; when editing, the id tells which of the existing rules
  // is the one in the form.
  const { erros, cobrarErros } = useErrosDoFormulario(() =>
    errosDaRegra(form, { editada: regra?.id, regras, contratos }),
  )
  // Merges into the current draft, not into the one from the last render, so two changes in a row
  // don't erase each other.
  const mudarCampos = (campos: Partial<FormularioDaRegra>) => mudar(atual => ({ ...atual, ...campos }))
  // Undefined for an id outside vendedores, and the list below depends on that to notice someone
  // who is no longer offered.
  const nomeDe = (id: string) => vendedores.find(vendedor => vendedor.id === id)?.nome
  // The page leaves inactive people out of vendedores. A rule belonging to one of them would open
  // with no matching option, so that person is added from the name saved in the form, or from the
  // id if there is no name. An empty vendedorId adds nobody.
  const conhecidos =
    !form.vendedorId || nomeDe(form.vendedorId)
      ? vendedores
      : [...vendedores, { id: form.vendedorId, nome: form.vendedorNome || form.vendedorId }]

  // Stops at the first check if the form has errors. The window closes only when gravar returns a
  // truthy result; otherwise it stays open and the draft is not lost.
  async function salvar() {
    if (cobrarErros()) return
    if (await gravar(() => salvarRegraDeComissao({ guardada: regra, form, nomeDe, mes }), 'salvar a regra de comissão'))
      aoFechar()
  }

  // Choosing a person writes id and name together, so the draft doesn't pair one with the other's
  // name. The contract is locked when editing: a rule for another contract has to be created as a
  // new one. Payment day and leaving date are shown only while no contract is chosen, and picking
  // one hides them without clearing what was typed. The hint under the monthly cap changes as
  // well, because a blank means "use the general rule's" in a contract rule and "no cap" in a
  // general one.
  return (
    <Janela
      open
      title={regra ? `Comissão de ${regra.vendedorNome}` : 'Nova regra de comissão'}
      alterada={alterado}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Salvar regra', gravando, aoClicar: salvar }}
    >
      <GradeDoFormulario>
        <CampoForm label="Quem recebe" required error={erros.vendedorId}>
          <Selecao
            ordenar
            vazio="Escolha a pessoa"
            opcoes={conhecidos}
            value={form.vendedorId}
            aoEscolher={vendedorId => mudarCampos({ vendedorId, vendedorNome: nomeDe(vendedorId) ?? '' })}
          />
        </CampoForm>
        <CampoForm label="Contrato" hint="Escolha um só se a comissão dele foi negociada à parte.">
          <Selecao
            ordenar
            vazio="Todos os que vender"
            opcoes={contratos.map(({ id }) => ({ id, nome: rotuloDoContrato(id) }))}
            value={form.contratoId}
            disabled={!!regra}
            aoEscolher={contratoId => mudarCampos({ contratoId })}
          />
        </CampoForm>
        <CampoForm label="Sobre o quê">
          <Selecao opcoes={BASES_DA_COMISSAO} value={form.base} aoEscolher={base => mudarCampos({ base })} />
        </CampoForm>
        <CampoForm
          label="Percentual"
          required
          error={erros.percentualPct}
          hint={form.base === 'assinatura' && 'Com zero, o contrato não rende comissão.'}
        >
          <CampoPercentual value={form.percentualPct} aoMudar={percentualPct => mudarCampos({ percentualPct })} />
        </CampoForm>
        <CampoForm label="Por quantos meses" hint="Do primeiro mês do contrato em diante. Zero: enquanto durar.">
          <CampoTexto
            type="number"
            min={0}
            value={String(form.prazoMeses)}
            aoMudar={texto => mudarCampos({ prazoMeses: numero(texto) })}
          />
        </CampoForm>
        <CampoForm
          label="Teto por mês"
          hint={form.contratoId ? 'Em branco, vale o da regra geral da pessoa.' : 'Em branco, não há teto.'}
        >
          <CampoDinheiro
            valueCents={form.tetoNoMesCentavos}
            aoMudar={tetoNoMesCentavos => mudarCampos({ tetoNoMesCentavos })}
          />
        </CampoForm>
        <LinhaDeMarcar
          className={CAMPO_INTEIRO}
          checked={form.retencaoEntraNaBase}
          aoMudar={retencaoEntraNaBase => mudarCampos({ retencaoEntraNaBase })}
        >
          O que o cliente retém na fonte conta na base
        </LinhaDeMarcar>
        {!form.contratoId && (
          <>
            <CampoForm label="Dia do pagamento" hint="De 1 a 28, no mês seguinte ao da comissão.">
              <CampoTexto
                type="number"
                min={1}
                max={28}
                value={String(form.diaDePagamento)}
                aoMudar={texto => mudarCampos({ diaDePagamento: numero(texto) })}
              />
            </CampoForm>
            <CampoForm label="Saiu da empresa em" hint="Em branco, vale a saída que está na ficha da pessoa.">
              <CampoData value={form.desligadoEm} aoMudar={desligadoEm => mudarCampos({ desligadoEm })} />
            </CampoForm>
          </>
        )}
        <CampoForm label="Quando sai da empresa">
          <Selecao
            opcoes={AO_DESLIGAR}
            value={form.aoDesligar}
            aoEscolher={aoDesligar => mudarCampos({ aoDesligar })}
          />
        </CampoForm>
        <LinhaDeMarcar className={CAMPO_INTEIRO} checked={form.ativo} aoMudar={ativo => mudarCampos({ ativo })}>
          Regra em vigor
        </LinhaDeMarcar>
      </GradeDoFormulario>
    </Janela>
  )
}
