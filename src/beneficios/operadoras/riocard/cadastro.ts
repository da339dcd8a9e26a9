/*
 * Builds the RioCard user registration file (CADUSU) from an order, or returns the reasons that
 * prevent it. arquivoDeCadastroRioCard turns the order into an entry, checks it and writes the
 * records only if nothing blocks; warnings travel with the file. `hoje` is derived once from
 * `agora` and handed to both the check and the writer, so both judge a birth date alike. Both also
 * read the extra data through dadosAdicionaisRioCard, so what would be written blank does not
 * count as filled in the check.
 */
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { soDigitos, textoAparado } from '@/data/texto/basico'
import { cpfValido } from '@/data/texto/documento'
import { emailValido } from '@/data/texto/email'
import { inteiroPositivo } from '@/data/texto/numeros'
import { semMascaraDeTelefone } from '@/data/texto/telefone'
import { diaEHoraLocal } from '../arquivoDaOperadora'
import { cartaoDaFicha, letraDoSexo, listaDeNomes, repetidos, sexoDaFicha, soAsFrases } from '../arquivos/pessoa'
import { brancos, cabeEm, campoA, campoD, campoN, emLatin1 } from '../arquivos/posicional'
import type { ComplementoDoArquivo, Conferencia, PedidoDeArquivo, PessoaDoArquivo } from '../arquivos/tipos'
import { normalizarCodigo, preenchido } from '../valores'
import { arquivoDaRioCard, LARGURA_DA_MATRICULA, NOS_DADOS_DA_RIOCARD, problemaDoComprador } from './comum'

export const ROTULO_DO_CADASTRO = 'Cadastro de usuários (CADUSU)'
/**
 * The messages and the /^\d{1,12}$/ test in the warnings spell this number out, so they have to
 * change along with it.
 */
const DIGITOS_DO_CARTAO = 13

/**
 * Registration number and name pass through emLatin1 here, before the checks, so the limits of 15
 * and 40 are measured on the text that is written. The card number loses its punctuation but keeps
 * letters: '12.34-5' becomes '12345', while '12A-4' becomes '12A4', which bloqueiosDe can then
 * report instead of the letter silently vanishing.
 */
const usuarioDe = ({ func, dias, valorDiaCentavos }: PessoaDoArquivo) => ({
  matricula: emLatin1(func.matricula),
  nome: emLatin1(func.nome),
  cpf: soDigitos(func.cpf),
  // Numa unidade só, o valor pode ser o do mês inteiro: sem saber o de um dia, o campo vai em branco.
  valorDiarioCentavos: dias > 1 ? valorDiaCentavos : 0,
  numeroCartao: cartaoDaFicha(func, 'riocard').replace(/[^\p{L}\p{N}]/gu, ''),
  nascimento: func.dataNasc,
  sexo: sexoDaFicha(func),
  rg: func.rg,
  orgaoEmissor: func.rgOrgao,
  telefone: func.tel,
  email: func.email,
})

type Usuario = ReturnType<typeof usuarioDe>

/** As tabelas do manual não são públicas: os códigos vão como a empresa os digitou. */
function entradaDoCadastroRioCard({ dados, cnpj, pessoas, agora }: PedidoDeArquivo) {
  // A blank version becomes '04.02', but city, network and card type stay blank so that the check
  // can ask for them. Extra data is switched on by the exact value 'exige' and nothing else.
  const entrada = {
    documentoComprador: cnpj,
    versao: textoAparado(dados.rioVersaoUsuarios) || '04.02',
    cidade: textoAparado(dados.rioCidade),
    rede: textoAparado(dados.rioRede),
    tipoCartao: textoAparado(dados.rioTipoCartao),
    comDadosAdicionais: dados.rioDadosAdicionais === 'exige',
    usuarios: pessoas.map(usuarioDe),
    geradoEm: agora,
  }
  return { hoje: diaEHoraLocal(agora).dia, entrada }
}

export type EntradaDoCadastroRioCard = ReturnType<typeof entradaDoCadastroRioCard>['entrada']

/**
 * A value that fails its test comes back as '' instead of stopping the file: a birth date of today
 * or later, an invalid e-mail, a phone the pattern does not match. From 5521987654321 the pattern
 * drops 55 and gives `ddd` 21 and `telefone` 987654321. From 5532221111 only eight digits follow
 * the 55, so it is read as the area code. A bare 987654321 gives an empty `ddd`.
 */
function dadosAdicionaisRioCard(usuario: Usuario, hoje: Dia) {
  // 55 é o Brasil ou, em Santa Maria e Uruguaiana, o DDD: só é o país quando ainda sobram o DDD e o número.
  const [, ddd = '', telefone = ''] =
    /^(?:55(?=\d{10}))?0?(\d{2})?(\d{8,9})$/.exec(semMascaraDeTelefone(usuario.telefone)) ?? []
  // Past 60 characters the e-mail is left out whole, since a cut address would be a different
  // address.
  const email = textoAparado(usuario.email).toLowerCase()
  return {
    nascimento: ehDiaIso(usuario.nascimento) && usuario.nascimento < hoje ? campoD(usuario.nascimento) : '',
    sexo: letraDoSexo(normalizarCodigo(usuario.sexo)).trim(),
    rg: textoAparado(usuario.rg),
    orgaoEmissor: textoAparado(usuario.orgaoEmissor),
    ddd,
    telefone,
    email: emailValido(email) && email.length <= 60 ? email : '',
  }
}

/**
 * Gives each message a subject even when the record has no name.
 */
const quem = ({ nome, matricula }: Usuario): string => nome || matricula || '(sem nome)'

/**
 * Problems that stop the file, one entry per test, with falsy entries for the tests that pass. An
 * empty CPF is let through here: it only raises a warning later, and its field is written blank.
 */
function bloqueiosDe(usuario: Usuario) {
  const { matricula, nome, cpf, valorDiarioCentavos, numeroCartao } = usuario
  const dele = (frase: string) => `${quem(usuario)}: ${frase}`
  // For the card, letters are tested before length, so the message about too many digits really
  // counts digits. An empty card number passes both tests.
  return [
    !matricula && dele('sem matrícula — a RioCard identifica a pessoa pela matrícula.'),
    matricula.length > LARGURA_DA_MATRICULA &&
      dele(`a matrícula "${matricula}" tem ${matricula.length} caracteres e o campo do arquivo tem 15.`),
    !nome && `a matrícula ${matricula || '(vazia)'} está sem nome.`,
    cpf && !cpfValido(cpf) && dele('CPF inválido — a RioCard recusa CPF que não fecha o dígito verificador.'),
    !cabeEm(valorDiarioCentavos, 6) &&
      dele('o valor de uso diário não cabe nas 6 posições do campo (máximo R$ 9.999,99).'),
    /\D/.test(numeroCartao)
      ? dele('o número do cartão tem letras e o campo só aceita números — confira com a RioCard.')
      : numeroCartao.length > DIGITOS_DO_CARTAO &&
        dele(`o número do cartão tem ${numeroCartao.length} dígitos e o campo tem 13 — confira com a RioCard.`),
  ]
}

/**
 * Checks only the form of the code, not whether the manual's table has it: '7' and '99' both pass,
 * 'A1' and '123' do not. The result is false when the code passes.
 */
const doCodigo = (oQue: string, codigo: string, tabela: string): string | false =>
  !/^\d{1,2}$/.test(codigo) &&
  `${oQue} ${codigo ? `"${codigo}" não é um código` : 'está sem o código'} da tabela ${tabela} do manual (até 2 dígitos) — preencha ${NOS_DADOS_DA_RIOCARD}`

function conferirCadastroRioCard(entrada: EntradaDoCadastroRioCard, hoje: Dia): Conferencia {
  const { versao, tipoCartao, usuarios } = entrada
  // Gathers everyone with the same problem into one sentence instead of one per person, and gives
  // false when nobody matches.
  const grupo = (vale: (usuario: Usuario) => boolean, frase: (quantos: number, lista: string) => string) => {
    const nomes = usuarios.filter(vale).map(quem)
    return nomes.length > 0 && frase(nomes.length, listaDeNomes(nomes))
  }
  // The phone counts through its area code: someone whose only extra data is a number without
  // `ddd` is reported as having none. The issuing body of the RG does not count on its own either,
  // so it is left out of the list.
  const semAdicionais = (usuario: Usuario) => {
    const { nascimento, sexo, rg, ddd, email } = dadosAdicionaisRioCard(usuario, hoje)
    return !preenchido([nascimento, sexo, rg, ddd, email])
  }
  // The card type is accepted with or without the leading zero: '1', '01' and '10' pass; '0', '00'
  // and '11' do not.
  const bloqueios = soAsFrases([
    problemaDoComprador(entrada.documentoComprador),
    !/^\d\d\.\d\d$/.test(versao) &&
      `a versão ${versao} do cadastro de usuários não tem a forma do manual (como 04.02) — corrija ${NOS_DADOS_DA_RIOCARD}`,
    doCodigo('a cidade da recarga', entrada.cidade, '01'),
    doCodigo('a rede de recarga', entrada.rede, '02'),
    !/^(0?[1-9]|10)$/.test(tipoCartao) &&
      (tipoCartao
        ? `o tipo de cartão "${tipoCartao}" não existe no manual (01 a 10).`
        : `falta o tipo de cartão (01 a 10) — preencha ${NOS_DADOS_DA_RIOCARD}`),
    !usuarios.length && 'o cadastro não tem nenhuma pessoa.',
    ...usuarios.flatMap(bloqueiosDe),
    ...repetidos(usuarios.map(({ matricula }) => matricula)).map(
      ([matricula, vezes]) =>
        `a matrícula ${matricula} é de ${vezes} pessoas — cada pessoa precisa de uma matrícula só dela (é o que liga o cadastro ao pedido).`,
    ),
    entrada.comDadosAdicionais &&
      grupo(
        semAdicionais,
        (quantos, lista) =>
          `o tipo de cartão ${tipoCartao} exige pelo menos um dado adicional (nascimento, sexo, RG, telefone com DDD ou e-mail) e a ficha de ${quantos} pessoa(s) não tem nenhum: ${lista} — complete em Pessoas → Colaboradores.`,
      ),
  ])
  // None of these stops the file. The card warning needs 1 to 12 digits, so a person with no card
  // number does not raise it.
  const avisos = soAsFrases([
    grupo(
      ({ nome }) => nome.length > 40,
      (quantos, lista) => `${quantos} nome(s) passam de 40 letras e vão cortados no arquivo (${lista}).`,
    ),
    grupo(
      ({ cpf }) => !cpf,
      (quantos, lista) =>
        `${quantos} pessoa(s) sem CPF na ficha (${lista}) — o CPF é opcional no manual, mas ajuda a RioCard a achar a pessoa.`,
    ),
    grupo(
      ({ numeroCartao }) => /^\d{1,12}$/.test(numeroCartao),
      (_, lista) =>
        `o número do cartão de ${lista} tem menos de 13 dígitos; o arquivo completa com zeros à esquerda, como o manual manda para campo numérico — confira.`,
    ),
  ])
  return { bloqueios, avisos }
}

/**
 * Empty text and the number 0 become blanks instead of zeros, so a value that was not given is not
 * written as a number: in 6 positions, 1234 gives '001234' and 0 gives six blanks.
 */
const opcional = (valor: string | number, largura: number): string =>
  valor ? campoN(valor, largura) : brancos(largura)

function camposAdicionais(usuario: Usuario, hoje: Dia): string {
  const { nascimento, sexo, rg, orgaoEmissor, ddd, telefone, email } = dadosAdicionaisRioCard(usuario, hoje)
  // Paired by position with the values below, so the two lists must keep the same order. They add
  // up to 8+1+15+6+3+10+60 = 103, the same width gerarCadastroRioCard leaves blank when there is
  // no extra data; changing one means changing the other.
  const larguras = [8, 1, 15, 6, 3, 10, 60]
  return [nascimento, sexo, rg, orgaoEmissor, ddd, telefone, email]
    .map((valor, i) => campoA(valor, larguras[i]!))
    .join('')
}

function gerarCadastroRioCard(entrada: EntradaDoCadastroRioCard, hoje: Dia) {
  // The fields add up to 196 characters whether or not the extra data goes along:
  // 2+15+40+11+6+2+2+13+2+103. arquivoDaRioCard then puts 5 more in front for the sequence number.
  const registros = entrada.usuarios.map(usuario =>
    [
      '02',
      campoA(usuario.matricula, LARGURA_DA_MATRICULA),
      campoA(usuario.nome, 40),
      opcional(usuario.cpf, 11),
      opcional(inteiroPositivo(usuario.valorDiarioCentavos), 6),
      campoN(entrada.cidade, 2),
      campoN(entrada.rede, 2),
      opcional(usuario.numeroCartao, DIGITOS_DO_CARTAO),
      campoN(entrada.tipoCartao, 2),
      entrada.comDadosAdicionais ? camposAdicionais(usuario, hoje) : brancos(103),
    ].join(''),
  )
  // `usuarios` counts people, whereas the `linhas` that comes with the spread also counts the
  // header and the '99' record: 3 people give 3 and 5.
  return { ...arquivoDaRioCard('CADUSU', entrada.versao, entrada, [...registros, '99']), usuarios: registros.length }
}

export function arquivoDeCadastroRioCard(
  pedido: PedidoDeArquivo,
): { ok: false; motivos: string[] } | { ok: true; arquivo: ComplementoDoArquivo } {
  const { entrada, hoje } = entradaDoCadastroRioCard(pedido)
  const { bloqueios, avisos } = conferirCadastroRioCard(entrada, hoje)
  // Two people with neither name nor registration number produce identical sentences; the Set
  // keeps one of each.
  if (bloqueios.length) return { ok: false, motivos: [...new Set(bloqueios)] }
  const { conteudo, nomeArquivo, usuarios: pessoas } = gerarCadastroRioCard(entrada, hoje)
  const qual = { id: 'cadastro-de-usuarios', rotulo: ROTULO_DO_CADASTRO }
  return {
    ok: true,
    arquivo: { ...qual, nomeArquivo, conteudo, codificacao: 'iso-8859-1', bom: false, pessoas, avisos },
  }
}
