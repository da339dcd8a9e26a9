/*
 * Turns the records tied to a document into a flat map from field key to printable text.
 * `valoresDosCadastros` is the way in: the caller hands it whatever records it found, and small
 * helpers clean, join or format each value. Data that is missing or fails a helper's check becomes
 * an empty string instead of an error, which is how a field is marked as having no value. Nothing
 * is read from the database here and no state is kept, so the result depends on the records and
 * the day passed in.
 */
import { cidadeDaEmpresa, dataPorExtenso } from '@/assinaturas/modelos/camposDaFicha'
import type { Cliente, Empresa, Funcionario } from '@/cadastro/tipos'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { emLista, primeiroNome } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { formatarCnpj, formatarCpf, tipoDoDocumento } from '@/data/texto/documento'
import { extenso } from '@/data/texto/extenso'
import { normalizarEnderecoDoPosto, temLogradouro } from '@/escalas/cerca/enderecoDoPosto'
import type { Posto } from '@/escalas/tipos'
import { soDizDeOndeVeio } from '@/faturamento/contratos/descricaoDoContrato'
import type { Contrato } from '@/faturamento/tipos'
import type { ChaveAutomatica } from './camposAutomaticos'

/** Campo → texto; um campo sem texto não tem valor. */
export type Valores = Readonly<Record<string, string>>

/**
 * Accepts `unknown` because stored records may not match their types: a number or null gives an
 * empty string, never "null" on paper. Runs of whitespace, line breaks included, shrink to one
 * space, so "Rua  A\n" becomes "Rua A".
 */
export const textoLimpo = (valor: unknown): string =>
  typeof valor === 'string' ? valor.replace(/\s+/g, ' ').trim() : ''

/**
 * Empty parts go before the join, so no stray separator is left: `['Rua A', '', 'Centro']` gives
 * "Rua A, Centro". When all are empty the result is an empty string, which callers use to fall
 * back.
 */
const juntarTextos = (partes: readonly unknown[], separador = ', '): string =>
  partes.map(textoLimpo).filter(Boolean).join(separador)

/**
 * With both parts it gives "Recife - PE"; with just one, that part alone and no dash.
 */
const cidadeComUf = (cidade: unknown, uf: unknown): string => juntarTextos([cidade, uf], ' - ')

/**
 * The shape shared by employees, clients and contract places. A posto keeps its city in
 * `municipio`, so `enderecoDoPosto` has to map it first.
 */
interface Endereco {
  logradouro?: string
  numero?: string
  complemento?: string
  bairro?: string
  cidade?: string
  uf?: string
  cep?: string
}

function enderecoEmTexto(endereco: Endereco | null | undefined): string {
  if (!endereco) return ''
  const { logradouro, numero, complemento, bairro, cidade, uf, cep } = endereco
  // Cleaned ahead of the join because the "CEP" label must appear only when there is a number to
  // follow it; otherwise an address without one would end in a bare "CEP".
  const doCep = textoLimpo(cep)
  return juntarTextos([logradouro, numero, complemento, bairro, cidadeComUf(cidade, uf), doCep && `CEP ${doCep}`])
}

/** O que o mapa sugeriu, e ninguém confirmou, não entra num contrato. */
function enderecoDoPosto(posto: Posto | undefined): string {
  const endereco = normalizarEnderecoDoPosto(posto?.endereco)
  // Without copying `municipio` into `cidade`, the address would print with the state but no city.
  return endereco && endereco.origem !== 'sugerido' ? enderecoEmTexto({ ...endereco, cidade: endereco.municipio }) : ''
}

/** Os lugares que o contrato escreve; se não escreve nenhum, os dos postos dele. */
function lugaresDoServico({ enderecos = [] }: Contrato, postos: readonly Posto[]): string {
  // Gives an empty string when the id is missing or matches none of the contract's postos, which
  // lets the next line fall through to the written text.
  const doPosto = (postoId: string | undefined) => enderecoDoPosto(postos.find(({ id }) => id === postoId))
  // A contract place without a street borrows the address of its linked posto. If that is empty
  // too, for instance because it was just suggested, whatever the contract does say is kept, such
  // as the city alone.
  const escritos = enderecos.map(um => (!temLogradouro(um) && doPosto(um.postoId)) || enderecoEmTexto(um))
  // Places are separated by "; " because each address already uses ", " inside. The second half
  // runs only when no written place produced any text.
  return juntarTextos(escritos, '; ') || juntarTextos(postos.map(enderecoDoPosto), '; ')
}

function servicosDoContrato({ descricao, funcoes = [] }: Contrato): string {
  const escrita = textoLimpo(descricao)
  // A description that merely tells the contract's origin is no use as a description of services,
  // so the names of the functions replace it.
  if (!soDizDeOndeVeio(escrita)) return escrita
  // The `Set` works on cleaned names, so "Porteiro" and "Porteiro " are listed once.
  return emLista([...new Set(funcoes.map(({ funcao }) => textoLimpo(funcao)).filter(Boolean))])
}

export const dataDoDocumento = (dia: unknown): string => (ehDiaIso(dia) ? diaBr(dia) : '')

/**
 * Amounts are whole cents: fractions, null and numeric strings give an empty string. Zero passes
 * and is formatted, unlike in `dinheiroPorExtenso`.
 */
export const dinheiroEmTexto = (centavos: unknown): string =>
  Number.isInteger(centavos) ? formatarCentavos(Number(centavos)) : ''

/**
 * Zero, negative and missing amounts have no wording. A salary of 0 therefore fills the figure
 * field and leaves the one in words empty.
 */
const dinheiroPorExtenso = (centavos: unknown): string => (Number(centavos) > 0 ? extenso(Number(centavos)) : '')

/** Pelo tamanho com letras e tudo: um CNPJ com três letras tem os onze dígitos de um CPF. */
function documentoEscrito(numero: unknown): string {
  const tipo = tipoDoDocumento(numero)
  // A number that is neither kind of document is printed as it was typed, so it is not lost.
  if (!tipo) return textoLimpo(numero)
  return tipo === 'PF' ? formatarCpf(numero) : formatarCnpj(numero)
}

/**
 * Every record may be absent or null, since which ones exist depends on whom the document is
 * about. Just `hojeISO` is required.
 */
export interface RegistrosDoDocumento {
  empresa?: Empresa | null
  colaborador?: Funcionario | null
  cliente?: Cliente | null
  posto?: Posto | null
  contrato?: Contrato | null
  /** Onde ele é cumprido. */
  postosDoContrato?: readonly Posto[]
  /** Só existe depois da emissão. */
  numero?: number | null
  emissor?: string
  hojeISO: Dia
}

/**
 * The return type demands every automatic key, so adding one to `ChaveAutomatica` fails to compile
 * until it is filled here. Keys are present even when their record is not, with an empty string as
 * value.
 */
export function valoresDosCadastros({
  empresa,
  colaborador,
  cliente,
  posto,
  contrato,
  postosDoContrato = [],
  numero,
  emissor,
  hojeISO,
}: RegistrosDoDocumento): Record<ChaveAutomatica, string> {
  const admissao = dataDoDocumento(colaborador?.admissao)
  // Used for three keys. `hoje.ano` cuts the text from position 6, so it depends on the dd/mm/yyyy
  // layout: "05/03/2024" gives "2024".
  const hoje = dataDoDocumento(hojeISO)
  // Checked as an integer and not for truthiness further down, so a stray null or text prints
  // nothing.
  const vencimento = contrato?.diaVencimento
  return {
    'empresa.nome': textoLimpo(empresa?.nome),
    'empresa.cnpj': documentoEscrito(empresa?.cnpj),
    'empresa.endereco': textoLimpo(empresa?.endereco),
    'empresa.cidade': empresa ? textoLimpo(cidadeDaEmpresa(empresa)) : '',
    'empresa.telefone': textoLimpo(empresa?.telefone),
    'empresa.email': textoLimpo(empresa?.emailContato),
    'colaborador.nome': textoLimpo(colaborador?.nome),
    'colaborador.primeiro_nome': primeiroNome(textoLimpo(colaborador?.nome)),
    'colaborador.cpf': documentoEscrito(colaborador?.cpf),
    'colaborador.rg': juntarTextos([colaborador?.rg, colaborador?.rgOrgao], ' '),
    'colaborador.matricula': textoLimpo(colaborador?.matricula),
    'colaborador.cargo': textoLimpo(colaborador?.cargo),
    'colaborador.setor': textoLimpo(colaborador?.setor),
    'colaborador.admissao': admissao,
    'colaborador.admissao_extenso': dataPorExtenso(admissao),
    'colaborador.desligamento': dataDoDocumento(colaborador?.desligamentoEm),
    'colaborador.nascimento': dataDoDocumento(colaborador?.dataNasc),
    'colaborador.estado_civil': textoLimpo(colaborador?.estadoCivil),
    'colaborador.pis': textoLimpo(colaborador?.pis),
    'colaborador.endereco': enderecoEmTexto(colaborador),
    'colaborador.telefone': textoLimpo(colaborador?.tel),
    'colaborador.email': textoLimpo(colaborador?.email),
    'colaborador.salario': dinheiroEmTexto(colaborador?.salarioCentavos),
    'colaborador.salario_extenso': dinheiroPorExtenso(colaborador?.salarioCentavos),
    'colaborador.cnv': textoLimpo(colaborador?.cnvNumero),
    'cliente.nome': textoLimpo(cliente?.nome),
    'cliente.documento': documentoEscrito(cliente?.cnpj),
    'cliente.endereco': enderecoEmTexto(cliente?.enderecoFiscal),
    'cliente.contato': textoLimpo(cliente?.contatoNome),
    'cliente.contato_cargo': textoLimpo(cliente?.contatoCargo),
    'cliente.telefone': textoLimpo(cliente?.telefone),
    'cliente.email': textoLimpo(cliente?.email),
    'posto.nome': textoLimpo(posto?.nome),
    'posto.cidade': cidadeComUf(posto?.municipio, posto?.uf),
    'contrato.numero': textoLimpo(contrato?.numero),
    'contrato.descricao': contrato ? servicosDoContrato(contrato) : '',
    'contrato.valor': dinheiroEmTexto(contrato?.valorMensalCentavos),
    'contrato.valor_extenso': dinheiroPorExtenso(contrato?.valorMensalCentavos),
    'contrato.vencimento': Number.isInteger(vencimento) ? String(vencimento) : '',
    'contrato.inicio': dataDoDocumento(contrato?.vigenciaInicio),
    'contrato.fim': dataDoDocumento(contrato?.vigenciaFim),
    'contrato.reajuste': textoLimpo(contrato?.reajusteIndice),
    'contrato.efetivo': juntarTextos(
      (contrato?.funcoes ?? [])
        .filter(({ funcao }) => textoLimpo(funcao))
        .map(({ quantidade, funcao }) =>
          juntarTextos([Number.isFinite(quantidade) ? String(quantidade) : '', funcao], ' '),
        ),
    ),
    'contrato.enderecos': contrato ? lugaresDoServico(contrato, postosDoContrato) : '',
    hoje,
    'hoje.extenso': dataPorExtenso(hoje),
    'hoje.ano': hoje.slice(6),
    'documento.numero': numero ? String(numero) : '',
    'documento.emissor': textoLimpo(emissor),
  }
}
