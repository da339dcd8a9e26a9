/*
 * Edits the EFD-Reinf profile of a company in a window. The profile becomes a form of plain
 * strings through `formularioDe` and returns through `perfilDe`, which is applied to both the
 * saved form and the draft so that the two sides have the same shape. That pair feeds the control
 * of when the change takes effect and the final write. The classification hint is worked out from
 * the draft, before anything is saved.
 */
import { MudancaDaEmpresa, useMudancaDaEmpresa } from '@/cadastro/empresas/MudancaDaEmpresa'
import type { Empresa, PerfilDaReinf } from '@/cadastro/tipos'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { proximaCompetencia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { soDigitos } from '@/data/texto/basico'
import { cpfValido, formatarCpf } from '@/data/texto/documento'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ligarAoFormulario } from '@/data/ui/formulario/ligarAoFormulario'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Janela } from '@/data/ui/janelas/Janela'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { CLASSIFICACOES_TRIBUTARIAS_DA_REINF, classificacaoTributariaDaEmpresa, codigosDaTabela08 } from '../fonte'

/**
 * The yes/no answers have three states: `undefined` becomes an empty string, `true` becomes "true"
 * and `false` becomes "false". This keeps "Não informado" apart from "Não" in the selector. The
 * `{}` default serves a company without a profile.
 */
const formularioDe = ({ classTrib = '', obrigadaEcd, optanteCprb, inicio = '', contato }: PerfilDaReinf = {}) => ({
  classTrib,
  obrigadaEcd: String(obrigadaEcd ?? ''),
  optanteCprb: String(optanteCprb ?? ''),
  inicio,
  nome: contato?.nome ?? '',
  cpf: formatarCpf(contato?.cpf),
  telefone: contato?.telefone ?? '',
  email: contato?.email ?? '',
})

/**
 * Spreading an empty string adds no key, so an unanswered field is absent from the result instead
 * of being stored empty. The string "false" is truthy, so a "Não" passes the test and is written
 * as the boolean `false`. `contato` is included even when its fields are blank, with CPF and phone
 * reduced to digits.
 */
const perfilDe = (form: ReturnType<typeof formularioDe>): PerfilDaReinf => ({
  ...(form.classTrib && { classTrib: form.classTrib }),
  ...(form.obrigadaEcd && { obrigadaEcd: form.obrigadaEcd === 'true' }),
  ...(form.optanteCprb && { optanteCprb: form.optanteCprb === 'true' }),
  ...(form.inicio && { inicio: form.inicio }),
  contato: {
    nome: form.nome.trim(),
    cpf: soDigitos(form.cpf),
    telefone: soDigitos(form.telefone),
    email: form.email.trim(),
  },
})

/**
 * `as const` keeps the field names as literals, which `escolha` requires of its parameter.
 */
const PERGUNTAS = [
  ['obrigadaEcd', 'Obrigada à ECD (escrituração contábil digital)?'],
  ['optanteCprb', 'Optante da CPRB (desoneração da folha)?'],
] as const

export function JanelaDoPerfil({ empresa, aoFechar }: { empresa: Empresa; aoFechar: () => void }) {
  const { gravar, gravando: salvando } = useGravacao()
  const baseLegal = useFonteDaBase()
  const rascunho = useRascunho(() => formularioDe(empresa.reinf))
  const reinf = perfilDe(rascunho.form)
  // Replaces the stored profile with the draft one, so the code and reason in the hint follow each
  // selection before it is saved.
  const { codigo, motivo } = classificacaoTributariaDaEmpresa({ ...empresa, reinf }, baseLegal)
  // The saved form takes the same path as the draft, so normalisation alone does not look like an
  // edit: a CPF shown with dots and a dash turns back into digits on both sides, and a missing
  // contact becomes blank on both.
  const era = perfilDe(rascunho.salvo)
  const mudanca = useMudancaDaEmpresa(empresa, { reinf: era }, { reinf })
  // An empty CPF is accepted, since the contact may be filled in later; only one that was typed
  // and fails `cpfValido` gives an error. The error about the starting date comes ready from
  // `mudanca`.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    desdeQuando: mudanca.erro,
    cpf: !!rascunho.form.cpf && !cpfValido(rascunho.form.cpf) && 'CPF inválido.',
  }))
  const escolha = (campo: 'classTrib' | 'obrigadaEcd' | 'optanteCprb') => {
    const { value, onChange } = ligarAoFormulario(rascunho, campo)
    return { value, onChange, ordenar: false }
  }

  async function salvar() {
    // Nothing is written while the form has errors to show.
    if (cobrarErros()) return
    const { valeDesde } = mudanca
    // Sends the previous profile along with the new one, and `valeDesde` travels only on the new
    // side.
    const gravarOPerfil = () => gravarEdicao('empresas', empresa.id, { reinf: era }, { reinf, valeDesde })
    // The window closes only if `gravar` reports success. Otherwise it stays open with the draft
    // intact, so the user can try again.
    if (await gravar(() => gravarOPerfil().then(() => 'Perfil da EFD-Reinf salvo.'), 'salvar o perfil')) aoFechar()
  }

  return (
    <Janela
      open
      size="lg"
      title="Perfil da EFD-Reinf"
      subtitulo={empresa.nome}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Salvar', gravando: salvando, aoClicar: salvar }}
    >
      <div className="grid gap-4 sm:grid-cols-2">
        <CampoForm
          label="Classificação tributária"
          hint={codigo ? `Vale: ${codigo} — ${motivo}` : motivo}
          className="sm:col-span-2"
        >
          <Selecao
            {...escolha('classTrib')}
            vazio="Pelo regime da empresa"
            opcoes={Object.entries(codigosDaTabela08(baseLegal)).map(([chave, seuCodigo]) => ({
              id: chave,
              nome: `${CLASSIFICACOES_TRIBUTARIAS_DA_REINF[chave] ?? chave} (${seuCodigo})`,
            }))}
          />
        </CampoForm>
        {PERGUNTAS.map(([campo, pergunta]) => (
          <CampoForm key={campo} label={pergunta}>
            <Selecao {...escolha(campo)} vazio="Não informado" opcoes={{ true: 'Sim', false: 'Não' }} />
          </CampoForm>
        ))}
        <CampoForm label="Primeiro mês por este sistema">
          <CampoMes
            vazio="Não informado"
            ate={proximaCompetencia(hoje().slice(0, 7))}
            valor={rascunho.form.inicio}
            aoMudar={inicio => rascunho.mudar({ ...rascunho.form, inicio })}
          />
        </CampoForm>
        <CampoForm label="Nome do contato">
          <CampoTexto {...ligarAoFormulario(rascunho, 'nome')} maxLength={70} />
        </CampoForm>
        <CampoForm label="CPF do contato" error={erros.cpf}>
          <CampoTexto {...ligarAoFormulario(rascunho, 'cpf', formatarCpf)} inputMode="numeric" maxLength={14} />
        </CampoForm>
        <CampoForm label="Telefone, com DDD">
          <CampoTexto {...ligarAoFormulario(rascunho, 'telefone')} type="tel" maxLength={16} />
        </CampoForm>
        <CampoForm label="E-mail" className="sm:col-span-2">
          <CampoTexto {...ligarAoFormulario(rascunho, 'email')} type="email" maxLength={60} />
        </CampoForm>
        <MudancaDaEmpresa mudanca={mudanca} error={erros.desdeQuando} />
      </div>
    </Janela>
  )
}
