/*
 * Records what one day counts as for one person, with a reason. A closed month gets a note instead
 * of the form. The form keeps day, situation and reason in local state, checks them with
 * errosDoDia when saving, and calls gravarAjusteDoDia only if no error is pending. The success
 * sentence is built from that call's result, which can add text of its own.
 */
import { useState } from 'react'
import { type Dia, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { ROTULOS_DAS_SITUACOES, type SituacaoDoDia } from '@/data/calendario/situacaoDoDia'
import { diaBr } from '@/data/calendario/textos'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { gravarAjusteDoDia } from '@/ponto/corrigir/gravarAjusteDoDia'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import {
  errosDoDia,
  type PodeLancar,
  permissaoQueFalta,
  SITUACOES_DO_PAINEL,
  type SituacaoDoPainel,
} from './errosDoDia'

interface Props {
  competencia: Mes
  pessoa: { id: string; nome: string }
  /**
   * Read only to tell how the chosen day stands now; a day that is not in it shows no hint.
   */
  dias: readonly { data: Dia; status: SituacaoDoDia }[]
  mesFechado: boolean
  pode: PodeLancar
}

function FormularioDoDia({ competencia, pessoa, dias, mesFechado, pode }: Props) {
  const { ator } = useAuth()
  const [dia, setDia] = useState('')
  const [situacao, setSituacao] = useState<SituacaoDoPainel>('falta')
  const [motivo, setMotivo] = useState('')
  const { gravar, gravando } = useGravacao({ frase: erro => `Não gravou: ${mensagemDeErro(erro)}` })
  const comoEsta = dias.find(({ data }) => data === dia)?.status
  // Worked out on each render, so the hint shows as soon as a situation is picked; errosDoDia
  // repeats the check to stop the save.
  const permissao = permissaoQueFalta(situacao, pode)

  // Without an actor both become empty strings, which errosDoDia reports under autor, so no day is
  // saved without an owner.
  const autor = { uid: ator?.uid ?? '', nome: ator?.nome ?? '' }
  const { erros, cobrarErros } = useErrosDoFormulario(() =>
    errosDoDia({ competencia, dia, situacao, motivo, mesFechado, pode, autor }),
  )

  async function gravarODia() {
    const aMais = await gravarAjusteDoDia(pessoa.id, dia, situacao, motivo, autor)
    // Takes the label up to its bracket: 'Falta (desconta o dia)' becomes 'falta'. Labels in
    // SITUACOES_DO_PAINEL need that shape for the sentence to read well.
    const oQue = SITUACOES_DO_PAINEL[situacao].split(' (')[0]?.toLowerCase()
    // When aMais is empty, trim drops the space left before it.
    return `${diaBr(dia)}: ${oQue} gravada para ${pessoa.nome}. O espelho e a Prévia já recalcularam. ${aMais}`.trim()
  }
  async function salvar() {
    if (cobrarErros()) return
    // Only the reason is cleared, and only after a successful save: a failure keeps the text for
    // another try, and day and situation stay for the next entry.
    if (await gravar(gravarODia)) setMotivo('')
  }

  return (
    <GradeDoFormulario>
      <CampoForm
        label="Dia"
        required
        error={erros.dia}
        hint={comoEsta && `Hoje o dia está como: ${ROTULOS_DAS_SITUACOES[comoEsta]}.`}
      >
        <CampoData value={dia} aoMudar={setDia} min={`${competencia}-01`} max={ultimoDiaDoMes(competencia)} />
      </CampoForm>
      <CampoForm
        label="O que vale nesse dia"
        error={erros.situacao}
        hint={
          permissao && `Seu acesso não tem "${permissao}". O administrador libera em Usuários & Permissões → Ações.`
        }
      >
        <Selecao value={situacao} aoEscolher={setSituacao} opcoes={SITUACOES_DO_PAINEL} />
      </CampoForm>
      <CampoForm
        label="Motivo"
        required
        error={erros.motivo}
        className={CAMPO_INTEIRO}
        hint="Ex.: atestado entregue depois; faltou e avisou o supervisor; trabalhou e o tablet não registrou."
      >
        <CampoTexto value={motivo} maxLength={200} aoMudar={setMotivo} />
      </CampoForm>
      <div className={CAMPO_INTEIRO}>
        <Botao variante="secundario" disabled={gravando} onClick={salvar}>
          {gravando ? 'Gravando…' : 'Gravar o dia'}
        </Botao>
      </div>
    </GradeDoFormulario>
  )
}

/**
 * In a closed month FormularioDoDia is not mounted, so whatever was typed in it is lost if the
 * month closes meanwhile.
 */
export const PainelDoDiaDaPessoa = (props: Props) => (
  <BlocoDaJanela
    titulo="Falta, abono ou presença num dia"
    apoio="É o mesmo ajuste do espelho de ponto: muda o desconto, os dias de vale e o espelho juntos. As batidas do relógio nunca se apagam."
  >
    {props.mesFechado ? (
      <NotaDoFormulario>
        A folha deste mês está fechada. Para mudar um dia: reabra o mês com o motivo (botão "Reabrir" no alto da
        Prévia), ou deixe como está e a diferença aparece sozinha para lançar no mês seguinte.
      </NotaDoFormulario>
    ) : (
      <FormularioDoDia {...props} />
    )}
  </BlocoDaJanela>
)
