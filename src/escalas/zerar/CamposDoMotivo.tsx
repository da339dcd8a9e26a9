/*
 * Renders the reason for a zeroed schedule, the note and, depending on the reason, the salary
 * decision and guidance texts. It holds no state: values and errors come from the parent and
 * changes go back through callbacks. The chosen reason drives the rest, so changing it also resets
 * the salary answer.
 */
import { CampoForm, comoCampo } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { type PropsDaSelecao, Selecao } from '@/data/ui/formulario/Selecao'
import { DIAS_PAGOS_PELA_EMPRESA_NO_AFASTAMENTO } from '@/folha/salario/diasDaEmpresa'
import {
  afastamentoPeloInss,
  type ErrosDoPeriodo,
  MOTIVOS_DE_ZERAR,
  OPCOES_DE_SALARIO,
  precisaDecidirSalario,
} from '../jornada/escalaZerada'

/**
 * The props are spread last, so a caller can replace the placeholder, the order or the options.
 */
export const SelecaoDoSalario = comoCampo((props: PropsDaSelecao) => (
  <Selecao ordenar={false} vazio="Escolha…" opcoes={OPCOES_DE_SALARIO} {...props} />
))

interface Props {
  /**
   * Errors are keyed by field and shown beside it; the salary error is only visible while its
   * field is rendered.
   */
  erros: ErrosDoPeriodo
  motivo: string
  aoMudarMotivo: (motivo: string) => void
  observacao: string
  aoMudarObservacao: (observacao: string) => void
  salario: string
  /** Chamado junto com `aoMudarMotivo`, para limpar a escolha. */
  aoMudarSalario: (salario: string) => void
}

/**
 * With `outro` the note becomes the reason itself, hence the different label. The salary question,
 * the INSS note and the termination warning are independent conditions on `motivo`, so a new
 * reason must be considered in each of them.
 */
export const CamposDoMotivo = ({
  erros,
  motivo,
  aoMudarMotivo,
  observacao,
  aoMudarObservacao,
  salario,
  aoMudarSalario,
}: Props) => (
  <>
    <CampoForm label="Motivo" error={erros.motivo}>
      <Selecao
        ordenar={false}
        value={motivo}
        aoEscolher={valor => {
          aoMudarMotivo(valor)
          // An answer given for one reason must not survive into another: the field may disappear
          // with the change, and the old choice would still be sent without being seen. The parent
          // has to accept two updates in a row.
          aoMudarSalario('')
        }}
        vazio="Escolha…"
        opcoes={MOTIVOS_DE_ZERAR}
      />
    </CampoForm>
    <CampoForm
      label={motivo === 'outro' ? 'Qual é o motivo?' : 'Observação (opcional — nº do benefício, protocolo…)'}
      error={erros.observacao}
      hint="Só o DP (Admin, RH e Financeiro) vê o motivo e a observação. Na agenda e no aplicativo aparece apenas “Escala zerada”."
    >
      <CampoTexto maxLength={200} value={observacao} aoMudar={aoMudarObservacao} />
    </CampoForm>
    {precisaDecidirSalario(motivo) && (
      <CampoForm
        label="Nesses dias, o salário…"
        error={erros.salario}
        hint="Neste motivo a lei não responde sozinha. A Prévia da Folha segue o que você escolher aqui."
      >
        <SelecaoDoSalario value={salario} onChange={({ target }) => aoMudarSalario(target.value)} />
      </CampoForm>
    )}
    {afastamentoPeloInss(motivo) && (
      <NotaDoFormulario>
        Os primeiros {DIAS_PAGOS_PELA_EMPRESA_NO_AFASTAMENTO} dias do afastamento são pagos pela empresa e contam a
        partir do primeiro dia sem escala. Se a pessoa já estava de atestado antes, comece a escala zerada no primeiro
        dia do afastamento.
      </NotaDoFormulario>
    )}
    {motivo === 'rescisao' && (
      <NotaDoFormulario tom="atencao">
        É só para quem JÁ PAROU de trabalhar. Aviso prévio <strong>trabalhado</strong> não é escala zerada — a pessoa
        continua na escala e tem direito ao vale. Se a data de saída já está decidida, lance a{' '}
        <strong>data de desligamento</strong> na ficha: depois dela a pessoa sai de tudo sozinha e aparece em “Saídas a
        concluir”.
      </NotaDoFormulario>
    )}
  </>
)
