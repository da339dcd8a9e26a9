/*
 * Window for registering one absence, joining the entry fields, legal warnings, health data,
 * attachment and observation. The form state and saving live in useLancamento; this component
 * derives warnings and the company-day count from that state on each render and passes the pieces
 * to the field groups. What is shown depends on whether the user may read health data and on
 * whether the reason zeroes the schedule. Registering closes the window only on success; otherwise
 * it stays open with the form intact.
 */
import { CampoDeAnexo } from '@/data/arquivos/CampoDeAnexo'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Janela } from '@/data/ui/janelas/Janela'
import { motivoDaAusencia } from '@/escalas/jornada/motivosDeAusencia'
import type { PeriodoZerado } from '@/escalas/tipos'
import { avisoDasFaltasAMao } from '../faltasAMao'
import type { Ferias } from '../tipos'
import { CamposDaSaude } from './CamposDaSaude'
import { CamposDoLancamento, CamposDos15Dias } from './CamposDoLancamento'
import { afastamentoDoLancamento, avisoDasFaltasJaLancadas, motivoDeZerar, ultimoDiaDe } from './lancamento'
import { avisoDoLimiteLegal } from './limitesLegais'
import { type AusenciasDaPessoa, useLancamento } from './useLancamento'

interface Props extends AusenciasDaPessoa {
  periodos: readonly PeriodoZerado[]
  ferias: readonly Ferias[]
  cidsDaPessoa: ReadonlySet<string>
  aoFechar: () => void
}

/**
 * The remaining props identify the person and go whole to useLancamento; only those used for the
 * calculations and suggestions here are separated.
 */
export function JanelaDaAusencia({ periodos, ferias, cidsDaPessoa, aoFechar, ...pessoa }: Props) {
  const lancamento = useLancamento(pessoa)
  const { form, mudar, outras, leSaude, gravando, erro, erros } = lancamento
  // Calculates as if the answer were "sim", whatever the form says, to find the leave this one
  // could add to. Using the real answer would make the question depend on its own reply. When the
  // result is marked colado, null is passed below and the question is not asked.
  const soma = afastamentoDoLancamento({ ...form, mesmaDoenca: 'sim' }, outras, periodos, ferias)?.somaCom
  // Warnings inform without blocking the registration. Those that do not apply come out empty and
  // are filtered away, and the text of each remaining one serves as its key, so two identical
  // texts would clash.
  const avisos = [
    avisoDoLimiteLegal(form.motivo, form.de, ultimoDiaDe(form), outras),
    avisoDasFaltasJaLancadas(form, outras),
    avisoDasFaltasAMao(lancamento.faltasAMao),
  ].filter(Boolean)
  // Names the proof expected for the chosen reason, used only as the empty text of the attachment
  // field.
  const { comprovante } = motivoDaAusencia(form.motivo)

  return (
    <Janela
      open
      size="lg"
      title="Registrar ausência"
      subtitulo={lancamento.funcionarioNome}
      aoFechar={aoFechar}
      footer={
        erro && (
          <Aviso gravidade="impede" papel="alert" className="w-full">
            {erro}
          </Aviso>
        )
      }
      principal={{ rotulo: 'Registrar', gravando, aoClicar: async () => (await lancamento.registrar()) && aoFechar() }}
    >
      <div className="flex flex-col gap-4">
        <CamposDoLancamento form={form} erros={erros} mudar={mudar} />
        {avisos.map(aviso => (
          <Aviso key={aviso} papel="status">
            {aviso}
          </Aviso>
        ))}
        {leSaude && (
          <CamposDos15Dias
            form={form}
            mudar={mudar}
            anterior={soma?.colado ? null : soma}
            afastamento={afastamentoDoLancamento(form, outras, periodos, ferias)}
          />
        )}
        {lancamento.pedeSaude && (
          <CamposDaSaude
            saude={lancamento.digitada}
            erros={erros}
            mudar={lancamento.mudarSaude}
            cadastros={lancamento.cadastros}
            cidsDaPessoa={cidsDaPessoa}
          />
        )}
        {leSaude && !motivoDeZerar(form) && (
          <CampoDeAnexo
            arquivoNovo={lancamento.arquivo}
            aoEscolher={lancamento.setArquivo}
            textoVazio={comprovante && `${comprovante} (PDF ou foto)`}
          />
        )}
        <CampoForm label="Observação" error={erros.observacao} hint="Não escreva o diagnóstico aqui.">
          <CaixaDeTexto
            rows={2}
            maxLength={motivoDeZerar(form) ? 200 : 500}
            value={form.observacao}
            aoMudar={observacao => mudar({ observacao })}
          />
        </CampoForm>
        {!leSaude && (
          <NotaDoFormulario>
            Depois de lançada, só o DP lê o motivo e a observação. O comprovante se entrega a ele.
          </NotaDoFormulario>
        )}
      </div>
    </Janela>
  )
}
