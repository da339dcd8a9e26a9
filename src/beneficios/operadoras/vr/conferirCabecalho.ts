/*
 * Checks the registration data that goes into the VR file: company, delivery locations and cost
 * centres. Each group has a function that returns a list of findings, with false where a rule is
 * met, and each finding knows its tab, sometimes its field, and whether it blocks.
 * conferirCabecalhoVR joins the lists in that order, drops the false entries and splits the rest
 * into blocks and warnings. No order is needed, so the same check serves the settings screen's
 * data and the full check of a file.
 */
import { ufValida } from '@/data/endereco/ufs'
import { soDigitos, textoAparado } from '@/data/texto/basico'
import { cnpjValido, formatarCnpj, limparDocumento } from '@/data/texto/documento'
import { emailValido } from '@/data/texto/email'
import type { AbaDaOperadora, CentroDeCusto, ItemDaConferencia } from '../tipos'
import { normalizarCodigo, preenchido } from '../valores'
import type { CadastroDoLocal } from './locais'
import { PRODUTOS_DA_VR } from './produtos'

export interface CabecalhoDoArquivoVR {
  cnpj: string
  razaoSocial: string
  localEntrega: string
  produto: string
  locais: readonly CadastroDoLocal[]
  centrosDeCusto: readonly CentroDeCusto[]
}

/**
 * The bloqueia flag exists only inside this module; it is removed before the findings are
 * returned.
 */
type Achado = ItemDaConferencia & { bloqueia: boolean }
type Achados = (Achado | false)[]

/** Em posições do arquivo. Cortado, um código ou um e-mail vira outro; um nome só fica mais curto. */
const LARGURAS = {
  razaoSocial: 40,
  local: 30,
  centro: 12,
  nome: 80,
  numero: 6,
  noCartao: 24,
  email: 60,
  financeiro: 70,
}

/**
 * Fixes the tab once per group, so each finding made by that group leads to the same tab.
 */
const achadosDa = (aba: AbaDaOperadora) => ({
  bloqueio: (curto: string, texto: string, campo?: string): Achado => ({ curto, texto, aba, campo, bloqueia: true }),
  aviso: (curto: string, texto: string, campo?: string): Achado => ({ curto, texto, aba, campo, bloqueia: false }),
})

/** O cadastro aceita CNPJ com letras, mas o campo do arquivo é numérico: sem elas, seria o de outra empresa. */
function problemaDoCnpj(cnpj: string): string | null {
  // Letters are looked for before validity, so such a CNPJ gets the advice to use the portal
  // instead of being called invalid.
  if (/\D/.test(limparDocumento(cnpj)))
    return `(${formatarCnpj(cnpj)}) tem letras, e o arquivo da VR só aceita números nesse campo — faça o pedido pelo portal.`
  // The text is the end of a sentence: the caller puts in front whether the CNPJ is the company's
  // or the location's.
  return cnpjValido(cnpj) ? null : `(${formatarCnpj(cnpj) || 'vazio'}) não é válido.`
}

const longoDemais = (oQue: string, texto: string, largura: number): string =>
  `${oQue} "${texto}" tem ${texto.length} caracteres e a VR aceita ${largura}`

/**
 * A missing legal name blocks, but a long one only warns, because it can be cut. For the location
 * code both cases block, and they cannot occur together, since an empty code has length zero.
 */
function daEmpresa({ cnpj, razaoSocial, localEntrega, produto }: CabecalhoDoArquivoVR): Achados {
  const { bloqueio, aviso } = achadosDa('essencial')
  const doCnpj = problemaDoCnpj(cnpj)
  const nome = textoAparado(razaoSocial)
  // Measured after normalising, so surrounding spaces do not count towards the limit.
  const local = normalizarCodigo(localEntrega)
  const doLocal = (texto: string) => bloqueio('código do local de entrega', texto, 'vrLocalEntrega')
  return [
    !!doCnpj && bloqueio('CNPJ da empresa', `o CNPJ da empresa ${doCnpj}`),
    !nome && bloqueio('razão social', 'a empresa está sem razão social em Administração → Empresas.'),
    nome.length > LARGURAS.razaoSocial &&
      aviso('razão social', `${longoDemais('a razão social', nome, LARGURAS.razaoSocial)} — vai cortada.`),
    !local && doLocal('falta o código do local de entrega — é o que está cadastrado no portal da VR.'),
    local.length > LARGURAS.local && doLocal(`${longoDemais('o código do local de entrega', local, LARGURAS.local)}.`),
    !PRODUTOS_DA_VR.has(produto) &&
      bloqueio('produto do VR', `o produto "${produto}" não existe no manual da VR.`, 'vrProduto'),
  ]
}

/**
 * The article is part of each label because the labels are joined into one sentence, as in
 * "confira o bairro, a cidade".
 */
const DO_ENDERECO = {
  tipoLogradouro: 'o tipo de logradouro',
  logradouro: 'o logradouro',
  bairro: 'o bairro',
  cidade: 'a cidade',
}

function doLocal(local: CadastroDoLocal): Achados {
  const { bloqueio, aviso } = achadosDa('entrega')
  const codigo = normalizarCodigo(local.codigo)
  const nome = textoAparado(local.nome)
  // Letters or more than six characters lead to a warning, not a block: "12A" and "1234567" both
  // warn, "123456" does not.
  const numero = textoAparado(local.numero)
  const qual = `local de entrega "${codigo || nome}"`
  // Gathers the address faults into a single finding per location. Number and complement are not
  // demanded. The CEP is counted by digits, so "12345-678" passes with its hyphen.
  const faltam = [
    ...Object.entries(DO_ENDERECO).map(([campo, oQue]) => !preenchido(local[campo as keyof CadastroDoLocal]) && oQue),
    !ufValida(local.uf) && 'a UF',
    soDigitos(local.cep).length !== 8 && 'o CEP (8 números)',
  ].filter(Boolean)
  // The associated CNPJ is optional, so an empty one is no fault; once filled in it has to be
  // valid.
  const doCnpj = local.cnpjAssociado ? problemaDoCnpj(local.cnpjAssociado) : null
  // With no list of e-mails, primeiro is undefined and outros is empty, and none of the e-mail
  // rules applies.
  const [primeiro, ...outros] = local.emailsResponsaveis ?? []
  // An empty e-mail is accepted. One that is too long blocks, since cutting it would give another
  // address.
  const doEmail = (email: string | undefined, largura: number, campo: string) =>
    !!email &&
    (!emailValido(email) || email.length > largura) &&
    bloqueio('e-mail do local', `"${email}" não é um e-mail de até ${largura} caracteres.`, campo)
  // The position of a responsible person's e-mail gives the form field to point at: index 0 leads
  // to vrEmailResponsavel1. A filled second e-mail without the first brings a warning, and the
  // same happens to a card name or finance e-mail without the associated CNPJ.
  return [
    codigo.length > LARGURAS.local &&
      bloqueio('código do local de entrega', `${longoDemais('o código do local de entrega', codigo, LARGURAS.local)}.`),
    faltam.length > 0 && bloqueio(`endereço de ${codigo || nome}`, `no ${qual}, confira ${faltam.join(', ')}.`),
    nome.length > LARGURAS.nome &&
      aviso('nome do local', `${longoDemais('o nome', nome, LARGURAS.nome)} — vai cortado.`),
    (/\D/.test(numero) || numero.length > LARGURAS.numero) &&
      aviso(
        'número do local',
        `o número "${numero}" do ${qual} vai só com os algarismos, até ${LARGURAS.numero} — ponha o resto no complemento.`,
      ),
    !!doCnpj && bloqueio('CNPJ do local', `o CNPJ associado ao local ${doCnpj}`, 'vrCnpjLocal'),
    textoAparado(local.nomeEmpresaNoCartao).length > LARGURAS.noCartao &&
      aviso(
        'nome no cartão',
        `o nome da empresa no cartão passa de ${LARGURAS.noCartao} letras — vai cortado.`,
        'vrNomeEmpresaCartao',
      ),
    !local.cnpjAssociado &&
      preenchido([local.nomeEmpresaNoCartao, local.emailFinanceiro]) &&
      aviso(
        'CNPJ do local',
        'o nome da empresa no cartão e o e-mail do financeiro só vão junto com o CNPJ associado ao local.',
        'vrCnpjLocal',
      ),
    doEmail(local.emailFinanceiro, LARGURAS.financeiro, 'vrEmailFinanceiro'),
    ...[primeiro, ...outros].map((email, i) => doEmail(email, LARGURAS.email, `vrEmailResponsavel${i + 1}`)),
    !primeiro &&
      preenchido(outros) &&
      aviso(
        'e-mail do local',
        'sem o e-mail do 1º responsável, os outros ficam fora do arquivo.',
        'vrEmailResponsavel1',
      ),
  ]
}

function doCentro(centro: CentroDeCusto, lugar: number, todos: readonly CentroDeCusto[]): Achados {
  const { bloqueio } = achadosDa('faturamento')
  const codigo = normalizarCodigo(centro.codigo)
  const doCodigo = (texto: string) => bloqueio('código de um centro de custo', texto)
  // Returning here keeps two centres without a code from also being reported as repeats of each
  // other.
  if (!codigo) return [doCodigo(`o ${lugar + 1}º centro de custo está sem código — preencha ou tire o centro.`)]
  // A centre is a repeat when its code first appears earlier in the list. With A, B, a, the third
  // normalises to A, found at index 0, below its own 2, so it is blocked; the first finds itself
  // and passes.
  return [
    codigo.length > LARGURAS.centro &&
      doCodigo(`${longoDemais('o código de centro de custo', codigo, LARGURAS.centro)}.`),
    todos.findIndex(outro => normalizarCodigo(outro.codigo) === codigo) < lugar &&
      doCodigo(`o centro de custo "${codigo}" está na lista duas vezes.`),
    !preenchido(centro.nome) && bloqueio('nome de um centro de custo', `o centro de custo "${codigo}" está sem nome.`),
  ]
}

/** O que se pode conferir antes de haver pedido; o arquivo recusa o que aqui bloqueia. */
export function conferirCabecalhoVR(
  cabecalho: CabecalhoDoArquivoVR,
): Record<'bloqueios' | 'avisos', ItemDaConferencia[]> {
  // Comparing with false also narrows the type, leaving only real findings for the split below.
  const achados = [
    ...daEmpresa(cabecalho),
    ...cabecalho.locais.flatMap(doLocal),
    ...cabecalho.centrosDeCusto.flatMap(doCentro),
  ].filter(achado => achado !== false)
  // Returning an empty array from flatMap skips the finding, so one pass both filters and strips
  // the flag, and the order is kept.
  const os = (queBloqueiam: boolean) =>
    achados.flatMap(({ bloqueia, ...item }) => (bloqueia === queBloqueiam ? item : []))
  return { bloqueios: os(true), avisos: os(false) }
}
