import { useState } from 'react'
import { type Dia, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { ROTULOS_DAS_SITUACOES, type SituacaoDoDia } from '@/data/calendario/situacaoDoDia'
import { diaBr } from '@/data/calendario/textos'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { gravarAjusteDoDia } from '@/ponto/corrigir/gravarAjusteDoDia'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import {
  type PodeLancar,
  permissaoQueFalta,
  recusaDoDia,
  SITUACOES_DO_PAINEL,
  type SituacaoDoPainel,
} from './recusaDoDia'

interface Props {
  competencia: Mes
  pessoa: { id: string; nome: string }
  dias: readonly { data: Dia; status: SituacaoDoDia }[]
  mesFechado: boolean
  pode: PodeLancar
}

function FormularioDoDia({ competencia, pessoa, dias, mesFechado, pode }: Props) {
  const { ator } = useAuth()
  const notify = useToast()
  const [dia, setDia] = useState('')
  const [situacao, setSituacao] = useState<SituacaoDoPainel>('falta')
  const [motivo, setMotivo] = useState('')
  const [gravando, setGravando] = useState(false)
  const comoEsta = dias.find(({ data }) => data === dia)?.status
  const permissao = permissaoQueFalta(situacao, pode)

  async function gravar() {
    const autor = { uid: ator?.uid ?? '', nome: ator?.nome ?? '' }
    const recusa = recusaDoDia({ competencia, dia, situacao, motivo, mesFechado, pode, autor })
    if (recusa) return notify(recusa, 'error')
    setGravando(true)
    try {
      await gravarAjusteDoDia(pessoa.id, dia, situacao, motivo, autor)
      const oQue = SITUACOES_DO_PAINEL[situacao].split(' (')[0]?.toLowerCase()
      notify(`${diaBr(dia)}: ${oQue} gravada para ${pessoa.nome}. O espelho e a Prévia já recalcularam.`)
      setMotivo('')
    } catch (erro) {
      notify(`Não gravou: ${mensagemDeErro(erro)}`, 'error')
    } finally {
      setGravando(false)
    }
  }

  return (
    <GradeDoFormulario>
      <CampoForm label="Dia" hint={comoEsta && `Hoje o dia está como: ${ROTULOS_DAS_SITUACOES[comoEsta]}.`}>
        <CampoData value={dia} onChange={setDia} min={`${competencia}-01`} max={ultimoDiaDoMes(competencia)} />
      </CampoForm>
      <CampoForm
        label="O que vale nesse dia"
        hint={
          permissao && `Seu acesso não tem "${permissao}". O administrador libera em Usuários & Permissões → Ações.`
        }
      >
        <Selecao value={situacao} aoEscolher={setSituacao} opcoes={SITUACOES_DO_PAINEL} />
      </CampoForm>
      <CampoForm
        label="Motivo"
        className={CAMPO_INTEIRO}
        hint="Ex.: atestado entregue depois; faltou e avisou o supervisor; trabalhou e o tablet não registrou."
      >
        <CampoTexto value={motivo} maxLength={200} aoMudar={setMotivo} />
      </CampoForm>
      <div className={CAMPO_INTEIRO}>
        <Botao variante="secundario" disabled={gravando} onClick={gravar}>
          {gravando ? 'Gravando…' : 'Gravar o dia'}
        </Botao>
      </div>
    </GradeDoFormulario>
  )
}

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
