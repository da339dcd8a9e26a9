/*
 * Writes the APB transport order as lines of 600 characters. Each record is a list of fields with
 * starting position, width and type, and linhaPosicionalApb turns it into text. Three company
 * records come first, then all the employees, then all the items, which find their employee by
 * matrícula, and a closing record with the totals.
 */
import { soDigitos } from '@/data/texto/basico'
import { inteiroPositivo } from '@/data/texto/numeros'
import { diaEHoraLocal } from '../arquivoDaOperadora'
import { cpfCompleto, sexoDaFicha } from '../arquivos/pessoa'
import { brancos, campoD, campoN, emLinhas, semAcentos } from '../arquivos/posicional'
import type { PedidoDeArquivo } from '../arquivos/tipos'
import type { ItemDeValeTransporte } from '../itensDeValeTransporte'
import { type LimitesDoLeiaute, type UsuarioDoArquivo, usuariosDoArquivo } from './usuarios'

/**
 * ini counts from 1. N goes through campoN; A is cleaned by textoApb, cut and padded with blanks.
 */
type Campo = [ini: number, tam: number, tipo: 'N' | 'A', valor: unknown]

const LARGURA = 600
const ENDERECO = 1

/**
 * semAcentos has to run before the replacement, or accented letters would turn into spaces. Null
 * and undefined give empty text.
 */
const textoApb = (valor: unknown): string =>
  semAcentos(String(valor ?? ''))
    .replace(/[^\x20-\x7e]/g, ' ')
    .replace(/ {2,}/g, ' ')
    .toUpperCase()
    .trim()

/**
 * cartao, valor and quantidade repeat the widths in doItem and must change together with them.
 */
export const LIMITES_DA_APB: LimitesDoLeiaute = {
  operadora: 'APB',
  cartao: 10,
  valor: 14,
  quantidade: 14,
  texto: textoApb,
}

/** Os campos vêm na ordem das posições. */
function linhaPosicionalApb(campos: readonly Campo[], sequencia: number): string {
  let linha = ''
  // The gap is measured from the line so far, so fields must come in ascending order without
  // overlap. After a field at 26 with 60 positions the line has 85, and the sequence at 595 gets
  // 509 blanks before it.
  for (const [ini, tam, tipo, valor] of [...campos, [LARGURA - 5, 6, 'N', sequencia] as Campo])
    linha +=
      brancos(ini - 1 - linha.length) + (tipo === 'N' ? campoN(valor, tam) : textoApb(valor).slice(0, tam).padEnd(tam))
  return linha
}

/**
 * Drops the fifth and sixth characters, the century: 05032026 becomes 050326.
 */
const dataCurta = (dia: string | undefined): string => campoD(dia?.slice(0, 10)).replace(/^(.{4})../, '$1')

const daEmpresa = ({ dados, cnpj, razaoSocial, agora }: PedidoDeArquivo): Campo[][] => [
  [
    [1, 1, 'N', 0],
    [2, 4, 'A', '0100'],
    [6, 6, 'A', dataCurta(diaEHoraLocal(agora).dia)],
    [12, 14, 'A', cnpj],
    [26, 60, 'A', razaoSocial],
  ],
  [
    [1, 1, 'N', 1],
    [2, 9, 'N', dados.idClienteOperadora],
    [11, 14, 'A', cnpj],
    [25, 60, 'A', razaoSocial],
    [85, 40, 'A', dados.nomeFantasia || razaoSocial],
    [165, 4, 'N', dados.ramoAtividade],
    [169, 2, 'A', soDigitos(dados.ddd)],
    [171, 10, 'A', soDigitos(dados.telefone)],
    [191, 60, 'A', dados.responsavel],
    [266, 50, 'A', dados.email],
  ],
  [
    [1, 1, 'N', 2],
    [2, 14, 'A', cnpj],
    [16, 4, 'N', ENDERECO],
    [20, 1, 'A', '1'],
    [21, 8, 'A', soDigitos(dados.cep)],
    [29, 60, 'A', dados.logradouro],
    [89, 10, 'A', dados.numero],
    [99, 40, 'A', dados.complemento],
    [139, 60, 'A', dados.responsavel],
  ],
]

/**
 * The CPF goes as a number unless cpfComZerosAEsquerda is exactly false, so an unset option counts
 * as yes.
 */
const doFuncionario = (
  { dados, cnpj }: PedidoDeArquivo,
  { func, matricula, departamento }: UsuarioDoArquivo,
): Campo[] => [
  [1, 1, 'N', 3],
  [2, 14, 'A', cnpj],
  [16, 4, 'N', ENDERECO],
  [20, 15, 'A', matricula],
  // A quantidade de cada item já é a do mês inteiro.
  [35, 3, 'N', 1],
  [38, 40, 'A', func.nome],
  [78, 40, 'A', departamento],
  [118, 30, 'A', func.cargo],
  [148, 6, 'A', dataCurta(func.dataNasc)],
  [154, 8, 'A', soDigitos(func.cep)],
  [163, 14, dados.cpfComZerosAEsquerda === false ? 'A' : 'N', cpfCompleto(func.cpf)],
  [177, 14, 'A', func.rg],
  [199, 1, 'A', sexoDaFicha(func)],
  [200, 40, 'A', func.nomeMae],
  [280, 8, 'N', campoD(func.admissao?.slice(0, 10))],
  [288, 60, 'A', func.logradouro],
  [348, 10, 'A', func.numero],
  [358, 40, 'A', func.complemento],
  [398, 60, 'A', func.cidade],
  [458, 2, 'A', func.uf],
]

/**
 * The value goes in cents, or in reais when formatoValor is 'inteiro': 500 becomes 5.
 */
const doItem = (
  { dados, cnpj }: PedidoDeArquivo,
  { matricula, cartao }: UsuarioDoArquivo,
  item: ItemDeValeTransporte,
): Campo[] => [
  [1, 1, 'N', 5],
  [2, 14, 'A', cnpj],
  [16, 15, 'A', matricula],
  [31, 15, 'A', item.codigo],
  [46, 60, 'A', item.nome],
  [106, 14, 'N', inteiroPositivo(item.quantidade)],
  [120, 14, 'N', inteiroPositivo(item.valorUnitarioCentavos / (dados.formatoValor === 'inteiro' ? 100 : 1))],
  [134, 6, 'N', 0],
  [140, 10, 'A', cartao],
  [150, 1, 'A', 'N'],
  [151, 6, 'N', dados.fornecedor || 1],
  [157, 20, 'A', dados.redeRecarga],
]

export function gerarArquivoApb(pedido: PedidoDeArquivo): string {
  const usuarios = usuariosDoArquivo(pedido, LIMITES_DA_APB)
  const itens = usuarios.flatMap(usuario => usuario.itens.map(item => doItem(pedido, usuario, item)))
  const registros = [...daEmpresa(pedido), ...usuarios.map(usuario => doFuncionario(pedido, usuario)), ...itens]
  // Registros, empresas, endereços, funcionários, beneficiários e itens.
  const contagem = [registros.length + 1, 1, 1, usuarios.length, 0, itens.length]
  // Six counters of six positions, starting at 2, 8, 14, 20, 26 and 32. The first includes this
  // closing record, hence the + 1 above: 2 employees and 3 items make 3 + 2 + 3 + 1 = 9.
  registros.push([[1, 1, 'N', 9], ...contagem.map((quantos, i): Campo => [2 + 6 * i, 6, 'N', quantos])])
  return emLinhas(registros.map((campos, i) => linhaPosicionalApb(campos, i + 1)))
}
