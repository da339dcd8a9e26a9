/*
 * Prepares the people of a transport order once for both uses: the Alelo and APB writers take the
 * list from usuariosDoArquivo, and conferirUsuarios checks a list built the same way, so the
 * matrículas and items checked are the ones written. The layout's limits come in as a parameter.
 * Problems that would misdirect or spoil a load become bloqueios; a missing card number only gives
 * an aviso.
 */
import { soDigitos } from '@/data/texto/basico'
import { cpfValido } from '@/data/texto/documento'
import { cnpjComLetras } from '../arquivos/cnpjComLetras'
import { CORRIJA_NA_FICHA, cartaoDaFicha, cpfCompleto, listaDeNomes, repetidos, soAsFrases } from '../arquivos/pessoa'
import { cabeEm, emLatin1 } from '../arquivos/posicional'
import type { Conferencia, PedidoDeArquivo } from '../arquivos/tipos'

export interface LimitesDoLeiaute {
  operadora: string
  /** Em posições. */
  cartao: number
  valor: number
  quantidade: number
  /** Como o leiaute escreve um texto: duas matrículas que só diferem no que ele tira são a mesma. */
  texto: (valor: unknown) => string
}

/**
 * The same 15 positions the two writers give the matrícula; a longer one is blocked, not cut.
 */
const LARGURA_DA_MATRICULA = 15

/** Cortado, o número do cartão seria o de outra pessoa: o que não cabe vai em branco. */
export const usuariosDoArquivo = ({ pessoas, sistema, itensDe }: PedidoDeArquivo, limites: LimitesDoLeiaute) =>
  pessoas.map(pessoa => {
    const { func, postoNome, dias } = pessoa
    const cartao = cartaoDaFicha(func, sistema)
    // Kept apart from the blank cartao so that conferirUsuarios can tell a number that was dropped
    // from one that never existed.
    const cartaoLongo = cartao.length > limites.cartao
    return {
      func,
      dias,
      // É a matrícula que liga a pessoa aos itens dela: na falta, serve o CPF.
      matricula: limites.texto(func.matricula) || soDigitos(func.cpf),
      departamento: postoNome || func.setor,
      cartao: cartaoLongo ? '' : cartao,
      cartaoLongo,
      itens: itensDe(pessoa),
    }
  })

export type UsuarioDoArquivo = ReturnType<typeof usuariosDoArquivo>[number]

const quem = ({ func, matricula }: UsuarioDoArquivo): string => emLatin1(func.nome) || matricula || '(sem nome)'

/**
 * The matrícula tested here already has the layout's text and the CPF fallback applied. Value and
 * quantity are blocked when too wide, since losing digits would change the amount.
 */
function bloqueiosDe(usuario: UsuarioDoArquivo, { valor, quantidade }: LimitesDoLeiaute): string[] {
  const { func, matricula, itens } = usuario
  return soAsFrases([
    !emLatin1(func.nome) && `sem nome — ${CORRIJA_NA_FICHA}.`,
    !cpfValido(cpfCompleto(func.cpf)) &&
      `${soDigitos(func.cpf) ? `CPF inválido (${func.cpf})` : 'sem CPF'} — ${CORRIJA_NA_FICHA}.`,
    matricula.length > LARGURA_DA_MATRICULA &&
      `a matrícula "${matricula}" tem ${matricula.length} caracteres e o campo do arquivo tem ${LARGURA_DA_MATRICULA} — não corto, para não confundir com outra pessoa.`,
    itens.some(item => !cabeEm(item.valorUnitarioCentavos, valor)) &&
      `o valor não cabe nas ${valor} posições do campo.`,
    itens.some(item => !cabeEm(item.quantidade, quantidade)) &&
      `a quantidade de passagens não cabe nas ${quantidade} posições do campo.`,
  ]).map(frase => `${quem(usuario)}: ${frase}`)
}

export function conferirUsuarios(pedido: PedidoDeArquivo, limites: LimitesDoLeiaute): Conferencia {
  const usuarios = usuariosDoArquivo(pedido, limites)
  // Those with a number too long get their own notice and would otherwise be reported twice.
  const semCartao = usuarios.filter(({ cartao, cartaoLongo }) => !cartao && !cartaoLongo).map(quem)
  // Repeated matrículas are looked for after limites.texto, so 'a1' and 'A1' count as the same for
  // APB, which writes both as A1.
  return {
    bloqueios: soAsFrases([
      cnpjComLetras(pedido.cnpj, limites.operadora),
      ...usuarios.flatMap(usuario => bloqueiosDe(usuario, limites)),
      ...repetidos(usuarios.map(({ matricula }) => matricula)).map(
        ([matricula, vezes]) =>
          `a matrícula ${matricula} é de ${vezes} pessoas — a ${limites.operadora} liga a carga à pessoa por ela; corrija a ficha.`,
      ),
    ]),
    avisos: soAsFrases([
      ...usuarios.map(
        usuario =>
          usuario.cartaoLongo &&
          `${quem(usuario)}: o número do cartão não cabe nas ${limites.cartao} posições do campo e vai em branco — confira no portal se a carga foi para o cartão certo.`,
      ),
      semCartao.length > 0 && `${semCartao.length} pessoa(s) vão sem o número do cartão (${listaDeNomes(semCartao)}).`,
    ]),
  }
}
