/*
 * Edits one company's payment days in a window and turns them into a version that starts in a
 * chosen month. The stored version is flattened to text for the inputs, held as local state while
 * typing, and rebuilt on confirmation. salvarDiaDePagamento then gives either a body for the form
 * or an error to show; until that point the form stays untouched.
 */
import { useState } from 'react'
import { competenciaAtual } from '@/beneficios/perfis/perfis'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { CAMPO_INTEIRO, GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Janela } from '@/data/ui/janelas/Janela'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { type VersaoDosDias, versaoDosDias } from '../diasDePagamento'
import { FORMAS_DO_SALARIO } from '../formasDoSalario'
import { salvarDiaDePagamento } from '../versoesDosDias'
import { EscolhaDoParametro } from './campos'
import type { PropsDaAba } from './useRascunhoDosParametros'

/**
 * One text field serves two salary forms: it takes n, else dia, else 5, so a fixed day 10 opens as
 * '10' and a version without a salary day opens as '5'. The start month is the current one, not
 * the month of the version being copied.
 */
const camposDa = ({ salario, adiantamento, ferias, decimo, rescisao }: Partial<VersaoDosDias> = {}) => ({
  aPartirDe: competenciaAtual(),
  forma: salario?.forma ?? ('' as const),
  diaDoSalario: String(salario?.n ?? salario?.dia ?? 5),
  adiantamento: String(adiantamento?.dia ?? ''),
  ferias: String(ferias?.diasAntes ?? ''),
  primeira: decimo?.primeira ?? '',
  segunda: decimo?.segunda ?? '',
  rescisao: String(rescisao?.diasDepois ?? ''),
})

type Campos = ReturnType<typeof camposDa>

/**
 * The reverse of camposDa, where a blank leaves its key out instead of storing zero. With forma
 * 'diaUtil' and '5' the salary becomes { forma: 'diaUtil', n: 5 }; with an empty forma there is no
 * salario. If just one instalment is filled, decimo still carries both keys, the other as an empty
 * string.
 */
const versaoDos = ({
  aPartirDe,
  forma,
  diaDoSalario,
  adiantamento,
  ferias,
  primeira,
  segunda,
  rescisao,
}: Campos): VersaoDosDias => ({
  aPartirDe,
  ...(forma === 'diaUtil' && { salario: { forma, n: Number(diaDoSalario) } }),
  ...(forma === 'diaFixo' && { salario: { forma, dia: Number(diaDoSalario) } }),
  ...(forma === 'ultimoDiaUtil' && { salario: { forma } }),
  ...(adiantamento && { adiantamento: { dia: Number(adiantamento) } }),
  ...(ferias && { ferias: { diasAntes: Number(ferias) } }),
  ...((primeira || segunda) && { decimo: { primeira, segunda } }),
  ...(rescisao && { rescisao: { diasDepois: Number(rescisao) } }),
})

interface Props extends PropsDaAba {
  empresa: { id: string; nome: string }
  aoFechar: () => void
}

export function JanelaDosDias({ form, mudar, empresa, aoFechar }: Props) {
  // The function form runs once, at mount, so later changes to the form do not overwrite what is
  // being typed.
  const [campos, setCampos] = useState(() => camposDa(versaoDosDias(form, empresa.id, competenciaAtual())))
  const [erro, setErro] = useState<string | null>(null)
  // Called as a plain function, not used as a component: a component defined here would be a new
  // type on each render, and its input would lose focus at each key. Five characters are enough
  // for a month and day such as 11-30.
  const campo = (nome: keyof Campos, rotulo: string, dica?: string) => (
    <CampoForm label={rotulo} hint={dica}>
      <CampoTexto
        maxLength={5}
        className="tabular-nums"
        value={campos[nome]}
        aoMudar={texto => setCampos({ ...campos, [nome]: texto.trim() })}
      />
    </CampoForm>
  )

  function aplicar() {
    const { corpo, erro } = salvarDiaDePagamento(
      form.diasDePagamento,
      empresa.id,
      versaoDos(campos),
      competenciaAtual(),
    )
    // Set before the check so that a new attempt replaces the last message. Without a body the
    // window then stays open with the typed values.
    setErro(erro)
    if (!corpo) return
    mudar({ diasDePagamento: corpo })
    aoFechar()
  }

  return (
    <Janela
      open
      aoFechar={aoFechar}
      title="Dias de pagamento"
      subtitulo={empresa.nome}
      footer={
        erro && (
          <p role="alert" className="w-full text-sm font-medium text-red-700">
            {erro}
          </p>
        )
      }
      principal={{ rotulo: 'Usar estes dias', aoClicar: aplicar }}
    >
      <div className="flex flex-col gap-4">
        <NotaDoFormulario>O que ficar em branco segue o prazo da lei.</NotaDoFormulario>
        <GradeDoFormulario minimo="12rem">
          <CampoForm label="Vale a partir da folha de" className={CAMPO_INTEIRO}>
            <CampoMes
              de={competenciaAtual()}
              valor={campos.aPartirDe}
              aoMudar={aPartirDe => setCampos({ ...campos, aPartirDe })}
            />
          </CampoForm>
          <EscolhaDoParametro
            rotulo="Salário"
            className={CAMPO_INTEIRO}
            dica="Se o banco não abre nesse dia, paga-se no dia útil anterior."
            opcoes={{ '': 'Escolher a cada fechamento', ...FORMAS_DO_SALARIO }}
            valor={campos.forma}
            aoMudar={forma => setCampos({ ...campos, forma })}
          />
          {campos.forma === 'diaUtil' && campo('diaDoSalario', 'Qual dia útil')}
          {campos.forma === 'diaFixo' && campo('diaDoSalario', 'Dia do salário')}
          {campo('adiantamento', 'Dia do adiantamento')}
          {campo('ferias', 'Férias: dias antes do início')}
          {campo('rescisao', 'Rescisão: dias depois da saída')}
        </GradeDoFormulario>
        <GradeDoFormulario minimo="12rem">
          {campo('primeira', '1ª parcela do 13º', 'Mês e dia: 11-30.')}
          {campo('segunda', '2ª parcela do 13º', 'Mês e dia: 12-20.')}
        </GradeDoFormulario>
      </div>
    </Janela>
  )
}
