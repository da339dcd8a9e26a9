/*
 * Brings the result of a CNPJ lookup into a form and describes it in words. One function maps the
 * lookup to the form's fields, and the comparing, applying and forgetting steps all read from it,
 * so they agree on what the lookup says. A repeated lookup first erases what still matches the
 * previous one, then finds the fields left blank, then fills only those. Forms are copied, not
 * changed in place.
 */
import { formatarData } from '@/data/calendario/textos'
import { normalizarTexto } from '@/data/texto/basico'
import { mascaraDeCep } from '@/data/texto/cep'
import { mascaraDeTelefone } from '@/data/texto/telefone'
import type { EnderecoEmPartes, FichaDaReceita } from '../tipos'
import { cnaeEscrito } from './encargosPelaLei'
import { ENDERECO_VAZIO, enderecoEmLinha, enderecoPreenchido } from './endereco'

/** O que a consulta do CNPJ sabe preencher num formulário; o que ele não tem fica de fora. */
export interface FormularioComFicha {
  nome: string
  nomeFantasia?: string
  telefone: string
  emailContato?: string
  pixCidade?: string
  /** O endereço de uma linha que já estava guardado. */
  endereco: string
  /**
   * When these parts have content they are used for comparison instead of the one-line endereco.
   */
  end: EnderecoEmPartes
}

export interface FormularioComReceita extends FormularioComFicha {
  cnpj: string
  /** A última consulta. */
  receita: FichaDaReceita | null
}

const ROTULOS = {
  nome: 'Razão social',
  nomeFantasia: 'Nome fantasia',
  endereco: 'Endereço',
  telefone: 'Telefone',
  emailContato: 'E-mail',
  pixCidade: 'Cidade do recebedor (Pix)',
}

export type CampoDaFicha = keyof typeof ROTULOS

/**
 * Follows the order of ROTULOS, which is therefore also the order in which differences are listed.
 */
const CAMPOS = Object.keys(ROTULOS) as CampoDaFicha[]

export interface DiferencaDaFicha {
  campo: CampoDaFicha
  rotulo: string
  atual: string
  novo: string
  /** O formulário está em branco: a consulta entra sem perguntar. */
  marcado: boolean
}

const desdeQuando = (dia: string) => (dia ? ` desde ${formatarData(dia)}` : '')

export function avisoDaSituacao({ situacao, situacaoDesde }: FichaDaReceita): { grave: boolean; texto: string } | null {
  const desde = desdeQuando(situacaoDesde)
  switch (situacao) {
    case 'baixada':
    case 'nula':
      return {
        grave: true,
        texto: `A Receita mostra este CNPJ como ${situacao}${desde}. Confira se é o CNPJ certo.`,
      }
    case 'inapta':
    case 'suspensa': {
      const palavra = situacao === 'inapta' ? 'inapto' : 'suspenso'
      return {
        grave: false,
        texto: `A Receita mostra este CNPJ como ${palavra}${desde}. Regularize antes de emitir nota ou mandar o eSocial.`,
      }
    }
    // Any other status, "ativa" included, gives no warning.
    default:
      return null
  }
}

function regimeDaFicha({ mei, simples }: FichaDaReceita): string {
  // MEI is tested first so that it is named instead of the wider Simples regime. A null simples
  // means the answer is unknown, and the summary then leaves it out.
  if (mei) return 'MEI'
  if (simples === null) return ''
  return simples ? 'Optante do Simples' : 'Não optante do Simples'
}

export function resumoDaFicha(ficha: FichaDaReceita): string[] {
  const { matriz, abertura, natureza, cnae } = ficha
  // Missing data turns into an empty string in its place, and the final filter removes it; the
  // remaining items keep this order.
  return [
    matriz === null ? '' : matriz ? 'Matriz' : 'Filial',
    abertura && `Aberta em ${formatarData(abertura)}`,
    natureza.descricao,
    cnae.codigo && `CNAE principal ${[cnaeEscrito(cnae.codigo), cnae.descricao].filter(Boolean).join(', ')}`,
    regimeDaFicha(ficha),
  ].filter(Boolean)
}

const valoresDaFicha = (ficha: FichaDaReceita): Record<CampoDaFicha, string> => ({
  nome: ficha.razaoSocial,
  nomeFantasia: ficha.nomeFantasia,
  endereco: enderecoEmLinha(ficha.endereco),
  telefone: mascaraDeTelefone(ficha.telefone),
  emailContato: ficha.email,
  pixCidade: ficha.endereco.municipio,
})

const valorNoFormulario = (form: FormularioComFicha, campo: CampoDaFicha): string =>
  campo === 'endereco' && enderecoPreenchido(form.end) ? enderecoEmLinha(form.end) : (form[campo] ?? '')

/**
 * Compares letters and digits only, so "(81) 3333-4444" and "8133334444" are equal and a mask does
 * not count as a difference.
 */
const reduzido = (texto: string) => normalizarTexto(texto).replace(/[^a-z0-9]/g, '')
const iguais = (a: string, b: string) => reduzido(a) === reduzido(b)

export function diferencasDaFicha(form: FormularioComFicha, ficha: FichaDaReceita): DiferencaDaFicha[] {
  const daFicha = valoresDaFicha(ficha)
  // Undefined means the form does not have the field, so it is skipped; an empty string means it
  // is there and waiting to be filled.
  return CAMPOS.filter(campo => form[campo] !== undefined).flatMap(campo => {
    const atual = valorNoFormulario(form, campo)
    const novo = daFicha[campo]
    // A blank in the lookup is not a difference, otherwise the person would be offered to erase
    // their own data.
    if (!novo.trim() || iguais(atual, novo)) return []
    return [{ campo, rotulo: ROTULOS[campo], atual, novo, marcado: !atual.trim() }]
  })
}

export function aplicarFicha<F extends FormularioComFicha>(
  form: F,
  ficha: FichaDaReceita,
  campos: readonly CampoDaFicha[],
): F {
  const novo = { ...form }
  const daFicha = valoresDaFicha(ficha)
  for (const campo of campos) {
    if (!daFicha[campo].trim()) continue
    // The address goes into end, with the CEP masked as in "50000-000"; the one-line endereco is
    // left as it was.
    if (campo === 'endereco') novo.end = { ...ficha.endereco, cep: mascaraDeCep(ficha.endereco.cep) }
    else novo[campo] = daFicha[campo]
  }
  return novo
}

/** Apaga do formulário o que ainda é da consulta anterior; o que a pessoa escreveu por cima fica. */
function esquecerFichaAnterior<F extends FormularioComFicha>(form: F, anterior: FichaDaReceita | null): F {
  if (!anterior) return form
  const novo = { ...form }
  const daFicha = valoresDaFicha(anterior)
  // The first test skips blank and absent fields, so an optional field the form lacks is not
  // created here and stays out of the later comparison.
  for (const campo of CAMPOS) if (form[campo] && iguais(form[campo], daFicha[campo])) novo[campo] = ''
  // The parts are compared through their one-line form, so a CEP with or without its mask matches.
  // One changed part, such as another number, keeps the whole address.
  if (iguais(enderecoEmLinha(form.end), daFicha.endereco)) novo.end = ENDERECO_VAZIO
  return novo
}

export function aplicarNovaFicha<F extends FormularioComFicha>(
  form: F,
  nova: FichaDaReceita,
  anterior: FichaDaReceita | null,
): F {
  // Forgetting must come first: with the old values still in place the fields would not be blank,
  // and a second lookup would fill nothing.
  const limpo = esquecerFichaAnterior(form, anterior)
  const emBranco = diferencasDaFicha(limpo, nova).filter(({ marcado }) => marcado)
  return aplicarFicha(
    limpo,
    nova,
    emBranco.map(({ campo }) => campo),
  )
}
