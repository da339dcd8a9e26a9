/*
 * Writes the Alelo transport order as lines of 240 characters. A header and the company come
 * first, then for each person a block of up to four kinds of record, tied together by the
 * matrícula, and last a closing record with the counts. The people come ready from
 * usuariosDoArquivo, shaped by the limits declared here.
 */
import { textoAparado } from '@/data/texto/basico'
import { inteiroPositivo } from '@/data/texto/numeros'
import { diaEHoraLocal } from '../arquivoDaOperadora'
import { brancos, campoA, campoD, campoN, emLatin1, emLinhas } from '../arquivos/posicional'
import type { PedidoDeArquivo } from '../arquivos/tipos'
import type { LocalDeEntrega } from '../tipos'
import { preenchido } from '../valores'
import { type LimitesDoLeiaute, type UsuarioDoArquivo, usuariosDoArquivo } from './usuarios'

const LARGURA = 240
const DO_SEQUENCIAL = 6
const ENDERECO = '001'

/**
 * These must match the widths written in doUsuario: 25 for the card, 12 for the value, 3 for the
 * quantity. conferirUsuarios uses them to block values and quantities that would not fit.
 */
export const LIMITES_DA_ALELO: LimitesDoLeiaute = {
  operadora: 'Alelo',
  cartao: 25,
  valor: 12,
  quantidade: 3,
  texto: emLatin1,
}

/**
 * Serves both the company's record 1 and the person's record 4.
 */
const doEndereco = ({ logradouro, numero, complemento, bairro, cep, cidade, uf }: LocalDeEntrega): string[] => [
  campoA(logradouro, 50),
  campoA(numero, 15),
  campoA(complemento, 20),
  campoA(bairro, 35),
  campoN(cep, 8),
  campoA(cidade, 30),
  campoA(uf, 2),
]

function doUsuario(
  cnpj: string,
  { func, dias, departamento, cartao, itens, ...usuario }: UsuarioDoArquivo,
): string[][] {
  const matricula = campoA(usuario.matricula, 15)
  // Unit value times quantity, in cents: 470 × 44 plus 500 × 22 gives 31680. It goes out only in
  // record 4.
  const total = itens.reduce((soma, item) => soma + item.valorUnitarioCentavos * item.quantidade, 0)
  const registros = [
    [
      '2',
      cnpj,
      ENDERECO,
      matricula,
      campoA(func.nome, 50),
      campoN(func.cpf, 11),
      // Com a pontuação, o RG não caberia nas nove posições.
      campoA(func.rg?.replace(/[^a-z0-9]/gi, ''), 9),
      brancos(4),
      campoD(func.dataNasc),
      campoA(departamento, 45),
      campoA(func.cargo, 45),
      campoN(inteiroPositivo(dias), 3),
    ],
    ...itens.map(({ codigo, nome, valorUnitarioCentavos, quantidade }) => [
      '3',
      cnpj,
      matricula,
      campoA(codigo, 6),
      campoA(nome, 50),
      campoN(inteiroPositivo(valorUnitarioCentavos), 12),
      campoN(inteiroPositivo(quantidade), 3),
      campoA(cartao, 25),
    ]),
  ]
  if (preenchido([func.logradouro, func.cep]))
    registros.push(['4', cnpj, matricula, ...doEndereco(func), 'N', campoN(total, 12)])
  if (preenchido(func.nomeMae)) registros.push(['5', cnpj, matricula, campoA(func.nomeMae, 50)])
  return registros
}

export function gerarArquivoAlelo(pedido: PedidoDeArquivo): string {
  const { dados, razaoSocial, agora } = pedido
  const cnpj = campoN(pedido.cnpj, 14)
  const versao = campoN(textoAparado(dados.aleloVersao) || '04', 2)
  // The header fills the 234 positions before the sequence exactly: 1 + 8 + 14 + 50 + 157 + 2 + 2.
  const registros = [
    ['0', campoD(diaEHoraLocal(agora).dia), cnpj, campoA(razaoSocial, 50), brancos(157), versao, '00'],
    ['1', cnpj, ENDERECO, ...doEndereco(dados), campoA(dados.responsavel || 'DP', 45)],
    ...usuariosDoArquivo(pedido, LIMITES_DA_ALELO).flatMap(usuario => doUsuario(cnpj, usuario)),
  ]
  // Runs before the closing record is added, over the finished list of records.
  const quantos = (tipo: string) => campoN(registros.filter(([dele]) => dele === tipo).length, 6)
  registros.push(['9', ...['1', '2', '3', '4', '5'].map(quantos)])
  return emLinhas(
    registros.map((campos, i) => campos.join('').padEnd(LARGURA - DO_SEQUENCIAL) + campoN(i + 1, DO_SEQUENCIAL)),
  )
}
