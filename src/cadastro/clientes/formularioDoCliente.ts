/*
 * Turns a stored client and its contacts into the form's values, checks the form, and builds the
 * client record to save. Opening fills missing values with ones the fields can show, and saving
 * trims texts and turns unanswered choices back into undefined. The e-mail and the contacts are
 * left out of the saved record by clienteParaGravar, and the charging preference enters it only
 * for someone who may see money, so for others its key is absent.
 */
import { conferirDocumento, limparDocumento, tipoDoDocumento } from '@/data/texto/documento'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { mensagemDeDocumentoExistente } from '@/data/ui/pessoas/documentoExistente'
import { ENDERECO_VAZIO } from '../empresas/endereco'
import type { FormularioComReceita } from '../empresas/fichaNoFormulario'
import type { Cliente, ContatosDoCliente, EnderecoEmPartes, EnderecoFiscal } from '../tipos'
import { type ContatosNoEditor, contatosParaEditar, nomeDoSetor } from './contatosDoCliente'
import {
  calendarioParaGravar,
  cobrancaParaGravar,
  lerCalendarioDeFaturamento,
  lerPreferenciaDeCobranca,
} from './preferencias'

export interface FormularioDoCliente extends FormularioComReceita {
  tipoPessoa: 'PJ' | 'PF'
  status: string
  contatoNome: string
  contatoCargo: string
  responsavelId: string
  responsavelNome: string
  inscricaoMunicipal: string
  tipoTomador: NonNullable<Cliente['tipoTomador']> | ''
  /**
   * The empty string means not answered, which is different from 'nao' and is saved as undefined
   * rather than false.
   */
  optanteSimples: 'sim' | 'nao' | ''
  semCobrancaAutomatica: boolean
  calendarioFaturamento: NonNullable<Cliente['calendarioFaturamento']>
  cobranca: NonNullable<Cliente['cobranca']>
  /** O do cadastro, como estava ao abrir. */
  email: string
  contatos: ContatosNoEditor
  podemAbrirRelatorios: readonly string[]
  /** O que se digitou e ainda não entrou na lista, por setor. */
  porAdicionar: Readonly<Record<string, string>>
}

const SIM_OU_NAO = { sim: true, nao: false } as const

/**
 * The form calls the city municipio and its code ibge, while the record uses cidade and
 * municipioIbge; enderecoParaGravar makes the opposite change, so a new renamed field needs both.
 */
const enderecoParaEditar = ({ cidade, municipioIbge, ...partes }: Partial<EnderecoFiscal> = {}): EnderecoEmPartes => ({
  ...ENDERECO_VAZIO,
  ...partes,
  municipio: cidade ?? '',
  ibge: municipioIbge ?? '',
})

export function abrirClienteParaEditar(
  cliente: Partial<Cliente>,
  contatos: ContatosDoCliente | null,
): FormularioDoCliente {
  // A stored tipoPessoa wins; without one, the type is worked out from this number, and PJ is used
  // when that gives nothing.
  const cnpj = cliente.cnpj ?? ''
  const { optanteSimples } = cliente
  return {
    nome: cliente.nome ?? '',
    cnpj,
    receita: null,
    tipoPessoa: cliente.tipoPessoa ?? tipoDoDocumento(cnpj) ?? 'PJ',
    status: cliente.status || 'Ativo',
    telefone: cliente.telefone ?? '',
    contatoNome: cliente.contatoNome ?? '',
    contatoCargo: cliente.contatoCargo ?? '',
    responsavelId: cliente.responsavelId ?? '',
    responsavelNome: cliente.responsavelNome ?? '',
    inscricaoMunicipal: cliente.inscricaoMunicipal ?? '',
    tipoTomador: cliente.tipoTomador ?? '',
    optanteSimples: optanteSimples === undefined ? '' : optanteSimples ? 'sim' : 'nao',
    endereco: '',
    end: enderecoParaEditar(cliente.enderecoFiscal),
    semCobrancaAutomatica: cliente.semCobrancaAutomatica === true,
    calendarioFaturamento: lerCalendarioDeFaturamento(cliente),
    cobranca: lerPreferenciaDeCobranca(cliente.cobranca),
    email: cliente.email ?? '',
    contatos: contatosParaEditar({ ...cliente, contatosPorSetor: contatos?.contatosPorSetor }),
    podemAbrirRelatorios: contatos?.podemAbrirRelatorios ?? [],
    porAdicionar: {},
  }
}

/** O número de um cadastro antigo só se confere quando alguém o muda. */
function conferirNumero({ cnpj, tipoPessoa }: FormularioDoCliente, guardado: Cliente | null): string | null {
  // Both numbers are compared after limparDocumento, so a mere change of formatting doesn't count
  // as a new number. An empty field, or a client not yet saved, goes through the full check.
  const limpo = limparDocumento(cnpj)
  return limpo && guardado && limpo === limparDocumento(guardado.cnpj) ? null : conferirDocumento(cnpj, tipoPessoa)
}

/**
 * The error keys and the fields on screen have to use this same id, or the message finds no field.
 */
export const idDoCampoDeEmail = (lista: string): string => `cliente-email-${lista}`

/**
 * A null guardado means the client is being created.
 */
interface AoConferir {
  guardado: Cliente | null
  clientes: readonly Cliente[]
  /** O novo cliente vem de um lead: com um documento que já existe, só se liga a ele. */
  doLead: boolean
}

/** O e-mail por adicionar de cada lista fica na chave dela. */
export function errosDoCliente(form: FormularioDoCliente, { guardado, clientes, doLead }: AoConferir): ErrosPorCampo {
  const { nome, cnpj, porAdicionar } = form
  // A false or null value means that the field has no error, so the keys are present even when the
  // form is right.
  const doFormulario = {
    nome: !nome.trim() && 'Informe a razão social.',
    cnpj: conferirNumero(form, guardado),
  }
  const repetido = mensagemDeDocumentoExistente('clientes', { cnpj }, clientes, guardado?.id)
  // For a new client coming from a lead, a repeated document is not an error, and pending e-mails
  // are not reported either; the name and number checks still apply.
  if (repetido && doLead && !guardado) return doFormulario
  const listas = Object.keys(porAdicionar).filter(lista => porAdicionar[lista]?.trim())
  return {
    ...doFormulario,
    cnpj: doFormulario.cnpj || repetido,
    ...Object.fromEntries(
      listas.map(lista => [
        idDoCampoDeEmail(lista),
        `Há um e-mail digitado e não adicionado em ${nomeDoSetor(lista)}: clique em "Adicionar" ou apague o texto.`,
      ]),
    ),
  }
}

/**
 * An empty ibge leaves municipioIbge out instead of saving an empty code; the other parts are
 * saved even when empty.
 */
const enderecoParaGravar = ({ end }: FormularioDoCliente): EnderecoFiscal => ({
  cep: end.cep.trim(),
  logradouro: end.logradouro.trim(),
  numero: end.numero.trim(),
  complemento: end.complemento.trim(),
  bairro: end.bairro.trim(),
  cidade: end.municipio.trim(),
  uf: end.uf.trim().toUpperCase(),
  ...(end.ibge && { municipioIbge: end.ibge }),
})

/** Um campo sem valor aqui some do cadastro guardado; um campo ausente fica como está nele. */
export const clienteParaGravar = (form: FormularioDoCliente, veDinheiro: boolean): Omit<Cliente, 'id' | 'email'> => ({
  nome: form.nome.trim(),
  cnpj: form.cnpj.trim(),
  tipoPessoa: form.tipoPessoa,
  status: form.status,
  telefone: form.telefone.trim(),
  contatoNome: form.contatoNome.trim(),
  contatoCargo: form.contatoCargo.trim(),
  responsavelId: form.responsavelId,
  responsavelNome: form.responsavelNome,
  inscricaoMunicipal: form.inscricaoMunicipal.trim(),
  semCobrancaAutomatica: form.semCobrancaAutomatica,
  tipoTomador: form.tipoTomador || undefined,
  optanteSimples: form.optanteSimples ? SIM_OU_NAO[form.optanteSimples] : undefined,
  enderecoFiscal: enderecoParaGravar(form),
  calendarioFaturamento: calendarioParaGravar(form) ?? undefined,
  ...(veDinheiro && { cobranca: cobrancaParaGravar(form) ?? undefined }),
})
