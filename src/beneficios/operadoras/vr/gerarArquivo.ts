/*
 * Writes the VR order as fixed-width text, 350 characters a line. gerarArquivoVR lays the records
 * out in order: company, places, cost centres, people, product with date, credits and closing, and
 * only then numbers them, since the sequence depends on how many came before. aPartirDasPessoas
 * reads such a text back and keeps the part from the first person on.
 */
import { soDigitos, textoAparado } from '@/data/texto/basico'
import { inteiroPositivo } from '@/data/texto/numeros'
import { letraDoSexo } from '../arquivos/pessoa'
import { brancos, campoA, campoD, campoN, carimboDoArquivo, emLinhas, linhasDoTexto } from '../arquivos/posicional'
import { normalizarCodigo } from '../valores'
import { type BeneficiarioDaVR, type EntradaDoArquivoVR, LETRAS_NO_CARTAO } from './entrada'
import type { CadastroDoLocal } from './locais'

const LARGURA_DA_VR = 350
const DO_SEQUENCIAL = 9

/** O tipo e o que vem depois do CNPJ. */
type Registro = [tipo: string, ...campos: string[]]

const email = (texto: string | undefined, largura: number) => campoA(texto?.toLowerCase(), largura)

/**
 * The place record goes out in every case, the CNPJ link only with digits in cnpjAssociado, and
 * the e-mails only when the first one is filled. All repeat the same code.
 */
function registrosDoLocal(local: CadastroDoLocal): Registro[] {
  const codigo = campoA(normalizarCodigo(local.codigo), 30)
  const [primeiro, segundo, terceiro] = local.emailsResponsaveis ?? []
  const registros: Registro[] = [
    [
      '10',
      codigo,
      campoA(local.nome, 80),
      campoA(local.tipoLogradouro, 20),
      campoA(local.logradouro, 40),
      campoN(local.numero, 6),
      campoA(local.complemento, 20),
      campoA(local.bairro, 30),
      campoA(local.cidade, 30),
      campoA(normalizarCodigo(local.uf), 2),
      campoN(local.cep, 8),
      campoA(local.interlocutor, 30),
    ],
  ]
  if (soDigitos(local.cnpjAssociado)) {
    const noCartao = campoA(local.nomeEmpresaNoCartao?.toUpperCase(), LETRAS_NO_CARTAO)
    registros.push(['11', codigo, campoN(local.cnpjAssociado, 14), noCartao, email(local.emailFinanceiro, 70)])
  }
  if (textoAparado(primeiro))
    registros.push(['12', codigo, [primeiro, segundo, terceiro].map(cada => email(cada, 60)).join(brancos(43))])
  return registros
}

/**
 * The code of the default place is written out here, since entradaDoArquivoVR leaves it off the
 * person.
 */
const registroDaPessoa = (pessoa: BeneficiarioDaVR, localPadrao: string): Registro => [
  '30',
  campoN(pessoa.cpf, 11),
  campoA(pessoa.localEntrega ?? localPadrao, 30),
  campoA(pessoa.centroCusto, 12),
  campoA(pessoa.matricula, 10),
  campoA(pessoa.nome, 40),
  campoA(pessoa.nomeCartao?.toUpperCase(), LETRAS_NO_CARTAO),
  campoD(pessoa.nascimento),
  letraDoSexo(normalizarCodigo(pessoa.sexo).charAt(0)),
  campoA(pessoa.faixaSalarial, 2),
]

/** A empresa pode mudar de locais e de centros de custo; as pessoas de um pedido aprovado, e a ordem delas, não mudam. */
export function aPartirDasPessoas(conteudo: string) {
  const linhas = linhasDoTexto(conteudo)
  const antes = linhas.findIndex(linha => linha.startsWith('30'))
  // Lines count from 1 here: with one company, one place and one centre record before the people,
  // antes is 3 and primeiraLinha is 4. The tail also holds the product, credit and closing
  // records.
  return { primeiraLinha: antes + 1, pessoas: linhas.slice(antes).join('\n') }
}

export function gerarArquivoVR(entrada: EntradaDoArquivoVR) {
  const cnpj = campoN(entrada.cnpj, 14)
  const produto = campoA(entrada.produto, 3)
  // A person with no positive value still gets a 30 record but no 60. The total adds up this same
  // list, so it matches the credits written.
  const creditos = entrada.beneficiarios
    .map(({ cpf, valorCentavos }) => ({ cpf, centavos: inteiroPositivo(valorCentavos) }))
    .filter(({ centavos }) => centavos > 0)
  const registros: Registro[] = [
    ['00011', campoA(entrada.razaoSocial, 40)],
    ...entrada.locais.flatMap(registrosDoLocal),
    ...entrada.centrosDeCusto.map(
      ({ codigo, nome, interlocutor }): Registro => [
        '20',
        campoA(codigo, 12),
        campoA(nome, 80),
        campoA(interlocutor, 30),
      ],
    ),
    ...entrada.beneficiarios.map(pessoa => registroDaPessoa(pessoa, entrada.localEntrega)),
    ['50', produto, campoD(entrada.dataAgendamento)],
    ...creditos.map(
      ({ cpf, centavos }): Registro => ['60', produto, campoN(cpf, 11), brancos(40), campoN(centavos, 11)],
    ),
    ['99'],
  ]
  // Type and CNPJ open the line, and the padding stops at 341 so that the nine digits of the
  // sequence end at 350. padEnd does not cut, so wider fields would push the sequence out of
  // place.
  const linhas = registros.map(
    ([tipo, ...campos], i) =>
      `${tipo}${cnpj}${campos.join('')}`.padEnd(LARGURA_DA_VR - DO_SEQUENCIAL) + campoN(i + 1, DO_SEQUENCIAL),
  )
  return {
    conteudo: emLinhas(linhas),
    nomeArquivo: `VR_${produto}_${cnpj}_${carimboDoArquivo(entrada.geradoEm)}.txt`,
    linhas: linhas.length,
    totalCentavos: creditos.reduce((soma, { centavos }) => soma + centavos, 0),
    beneficiarios: entrada.beneficiarios.length,
  }
}
