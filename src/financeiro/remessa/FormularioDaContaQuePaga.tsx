/*
 * Creates or edits an account that pays, in a window with one text field per value. The form state
 * holds the text as typed; a trimmed copy of it is what gets validated and then handed to
 * `aoSalvar`. The parent does the writing, and a save it rejects does not reach the success
 * message.
 */
import { useState } from 'react'
import { formatarCnpj } from '@/data/texto/documento'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { useEntreEmpresas } from '../entreEmpresas/useEntreEmpresas'
import { BANCOS_DE_REMESSA, bancoDaRemessa, dicaDoBanco, PADROES_DA_FEBRABAN } from './bancos'
import { errosDaContaQuePaga } from './contaQuePaga'
import type { ContaDaRemessa } from './tipos'

/**
 * Serves twice: as the blank form of a new account and as the base of `aparada`, so the five
 * required fields exist even when the account being edited lacks one.
 */
const NOVA: ContaDaRemessa = { nomeEmpresa: '', cnpj: '', bancoCodigo: '', agencia: '', conta: '' }

/**
 * `as const` keeps the names as literal types, which lets them index both the form and
 * PADROES_DA_FEBRABAN. The length of each standard value is also the limit of its field.
 */
const PADROES = [
  ['versaoArquivo', 'Versão do arquivo'],
  ['versaoLote', 'Versão do lote'],
  ['tipoServico', 'Tipo de serviço'],
  ['formaLancamento', 'Forma de lançamento'],
] as const

interface Props {
  conta?: ContaDaRemessa
  aoSalvar: (conta: ContaDaRemessa) => Promise<void>
  aoFechar: () => void
}

export function FormularioDaContaQuePaga({ conta, aoSalvar, aoFechar }: Props) {
  const { empresas } = useEntreEmpresas()
  // `conta` is read only when the window mounts. A later change of the prop does not overwrite
  // what the user is typing.
  const [form, setForm] = useState(conta ?? NOVA)
  // Gives the four file fields their placeholders. A placeholder is only a hint: a field left
  // blank is saved blank, not with the value shown.
  const banco = bancoDaRemessa(form.bancoCodigo)
  // A plain function that returns the field, not a component. As a component declared here it
  // would be a new type on each render, and React would remount the input and lose the focus at
  // each key typed.
  const campo = (nome: keyof ContaDaRemessa, maxLength: number, placeholder?: string) => (
    <CampoTexto
      maxLength={maxLength}
      placeholder={placeholder}
      value={form[nome] ?? ''}
      aoMudar={texto => setForm({ ...form, [nome]: texto })}
    />
  )

  // Fills just the name and the CNPJ; bank, branch and account stay as typed. The select that
  // calls it keeps an empty value, so it works as an action and not as a field of the account.
  function copiarDaEmpresa(id: string) {
    const empresa = empresas.find(uma => uma.id === id)
    if (empresa) setForm({ ...form, nomeEmpresa: empresa.nome, cnpj: formatarCnpj(empresa.cnpj) })
  }

  // The trim needs a string in each entry of the form. An optional field never filled has no entry
  // and stays absent.
  const aparada = {
    ...NOVA,
    ...Object.fromEntries(Object.entries(form).map(([nome, valor]) => [nome, valor.trim()])),
  }
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDaContaQuePaga(aparada))

  // Validation runs on the same trimmed copy that is saved, so a field with spaces alone counts as
  // empty. With errors it returns without a message and nothing is saved.
  async function fazer() {
    if (cobrarErros()) return
    await aoSalvar(aparada)
    return conta ? 'Conta atualizada.' : 'Conta cadastrada — já dá para gerar o arquivo.'
  }

  return (
    <JanelaDeAcao
      size="lg"
      title={conta ? 'Editar a conta que paga' : 'Nova conta que paga'}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Salvar a conta', oQueSeFazia: 'salvar a conta', fazer }}
    >
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        {!conta && (
          <CampoForm label="Copiar do cadastro" className={CAMPO_INTEIRO}>
            <Selecao value="" aoEscolher={copiarDaEmpresa} vazio="Escolha a empresa titular" opcoes={empresas} />
          </CampoForm>
        )}
        <CampoForm label="Empresa" required error={erros.nomeEmpresa} className="sm:col-span-2">
          {campo('nomeEmpresa', 120)}
        </CampoForm>
        <CampoForm label="CNPJ" required error={erros.cnpj}>
          {campo('cnpj', 18)}
        </CampoForm>
        <CampoForm label="Banco" required error={erros.bancoCodigo} hint={dicaDoBanco(form.bancoCodigo)}>
          <Selecao
            value={form.bancoCodigo}
            aoEscolher={bancoCodigo => setForm({ ...form, bancoCodigo })}
            vazio="Escolha o banco"
            opcoes={BANCOS_DE_REMESSA.map(({ codigo, nome }) => ({ id: codigo, nome: `${codigo} — ${nome}` }))}
          />
        </CampoForm>
        <CampoForm label="Agência" required error={erros.agencia}>
          {campo('agencia', 8)}
        </CampoForm>
        <CampoForm label="Dígito da agência">{campo('agenciaDv', 1)}</CampoForm>
        <CampoForm label="Conta" required error={erros.conta}>
          {campo('conta', 14)}
        </CampoForm>
        <CampoForm label="Dígito da conta">{campo('contaDv', 1)}</CampoForm>
        <CampoForm label="Código do convênio" required={form.bancoCodigo === '033'} hint="O gerente do banco informa.">
          {campo('convenio', 20)}
        </CampoForm>
      </GradeDoFormulario>
      <details>
        <summary className="cursor-pointer">Só se o banco pedir outros valores no arquivo</summary>
        <GradeDoFormulario minimo={LARGURA_ESTREITA} className="mt-3">
          {PADROES.map(([nome, rotulo]) => (
            <CampoForm key={nome} label={rotulo}>
              {campo(nome, PADROES_DA_FEBRABAN[nome].length, banco?.[nome])}
            </CampoForm>
          ))}
        </GradeDoFormulario>
      </details>
    </JanelaDeAcao>
  )
}
