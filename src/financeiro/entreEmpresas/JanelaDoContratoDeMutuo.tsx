/*
 * Window for recording the loan terms agreed between two companies. The draft starts from the
 * stored contract, or from an empty one, shaped by montarContratoDeMutuo; field changes are merged
 * into it, and saving validates, shapes it again with the user's name and writes it under an id
 * derived from the pair. It records the terms and calculates no interest or tax.
 */
import { gravarEdicao } from '@/data/gravacao/edicao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { useAuth } from '@/sessao/contexto'
import type { ParEntreEmpresas } from './contaCorrente'
import {
  errosDoContratoDeMutuo,
  IOF_DO_MUTUO,
  idDoContratoDeMutuo,
  JUROS_DO_MUTUO,
  montarContratoDeMutuo,
  type TermosDoMutuo,
} from './contratoDeMutuo'

interface Props {
  par: ParEntreEmpresas
  contrato: TermosDoMutuo | undefined
  aoFechar: () => void
}

export function JanelaDoContratoDeMutuo({ par, contrato, aoFechar }: Props) {
  const { ator } = useAuth()
  // The initial shape is built with a null author, since nobody is saving yet. salvo is kept apart
  // from the edited termos because gravar hands both states to gravarEdicao.
  const {
    form: termos,
    salvo,
    mudar: setTermos,
  } = useRascunho<TermosDoMutuo>(() => montarContratoDeMutuo(par, contrato ?? {}, null))
  // Merges into the termos of the current render, so fields that must change together should go in
  // one call.
  const mudar = (campos: TermosDoMutuo) => setTermos({ ...termos, ...campos })

  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoContratoDeMutuo(termos))

  async function gravar() {
    // Stops before any write when the form has errors, and returns no success text in that case.
    if (cobrarErros()) return
    // Shaped afresh from the draft, with the user's name, or the e-mail when the name is empty, or
    // null when neither exists.
    const dados = montarContratoDeMutuo(par, termos, ator?.nome || ator?.email || null)
    // The id depends on the pair alone, so a pair has one contract document and saving again edits
    // it.
    const id = idDoContratoDeMutuo(par)
    // criar is set because the first save has no document to edit. A failure is thrown again with
    // a readable message, so the success text below is never returned after a failed write.
    await gravarEdicao('mutuos_contratos', id, salvo, dados, { criar: true }).catch((falha: Error) => {
      throw new Error(`Não consegui gravar o contrato: ${falha.message || 'erro desconhecido'}.`)
    })
    return 'Contrato entre as empresas gravado.'
  }

  // Shared by the two choice fields; the computed key writes the chosen value to juros or iof.
  // ordenar is off so that the options are not sorted.
  const escolha = (campo: 'juros' | 'iof', label: string, opcoes: Record<string, string>) => (
    <CampoForm label={label}>
      <Selecao value={termos[campo]} ordenar={false} aoEscolher={valor => mudar({ [campo]: valor })} opcoes={opcoes} />
    </CampoForm>
  )

  // The rate and the contract date are shown just while their condition holds. Hiding one leaves
  // its value in the draft, so it comes back if the user reverses the choice before saving.
  return (
    <JanelaDeAcao
      size="lg"
      title="Contrato entre as empresas"
      subtitulo="O sistema registra o combinado: não calcula juros nem IOF."
      aoFechar={aoFechar}
      principal={{ rotulo: 'Salvar', oQueSeFazia: 'o contrato', fazer: gravar }}
    >
      <GradeDoFormulario>
        {escolha('juros', 'Juros', JUROS_DO_MUTUO)}
        {termos.juros === 'combinados' && (
          <CampoForm label="Taxa combinada" required error={erros.taxaTexto}>
            <CampoTexto
              value={termos.taxaTexto ?? ''}
              maxLength={120}
              placeholder="1% ao mês"
              aoMudar={taxaTexto => mudar({ taxaTexto })}
            />
          </CampoForm>
        )}
        {escolha('iof', 'IOF', IOF_DO_MUTUO)}
        <CampoForm label="Prazo para devolver" error={erros.prazo}>
          <CampoData value={termos.prazo} aoMudar={prazo => mudar({ prazo })} />
        </CampoForm>
        <CampoForm label="Limite" hint="Zero: sem limite." error={erros.limiteCentavos}>
          <CampoDinheiro valueCents={termos.limiteCentavos} aoMudar={limiteCentavos => mudar({ limiteCentavos })} />
        </CampoForm>
      </GradeDoFormulario>
      <LinhaDeMarcar checked={!!termos.contratoAssinado} aoMudar={contratoAssinado => mudar({ contratoAssinado })}>
        Há contrato assinado
      </LinhaDeMarcar>
      {termos.contratoAssinado && (
        <CampoForm label="Data do contrato" error={erros.contratoEm}>
          <CampoData value={termos.contratoEm} aoMudar={contratoEm => mudar({ contratoEm })} />
        </CampoForm>
      )}
      <CampoForm label="Observação">
        <CaixaDeTexto value={termos.observacao ?? ''} maxLength={2000} aoMudar={observacao => mudar({ observacao })} />
      </CampoForm>
    </JanelaDeAcao>
  )
}
