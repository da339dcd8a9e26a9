/*
 * Declares three chained lists: clients, the posts that belong to them and the headcount of a
 * post. A post holds the id of a client and a headcount row the id of a post, so a sheet is read
 * against the list before it and an unknown name is refused. Fill them in that order.
 */
import { CATALOGO_DE_ESCALAS } from '@/escalas/jornada/catalogoDeEscalas'
import type { PerguntaDaArea } from '../tipos'
import { campo, camposDeEndereco, opcoes, quando } from './construtores'

/**
 * Client addresses become optional by copying each shared field without 'obrigatorio', so the
 * shared definitions stay intact for the posts. 'identidade' decides what is a repeat on import:
 * two headcount rows with the same post, role, 'escala' and an 'entrada' of 07:00 are one item
 * even if 'quantidade' differs, while 07:00 and 19:00 make two. 'cnpj' and 'cpf' are each required
 * only for their own 'pessoa'.
 */
export const perguntasDaOperacao: readonly PerguntaDaArea[] = [
  {
    id: 'clientes',
    titulo: 'Clientes atendidos',
    forma: 'lista',
    item: { maximo: 1_000, tituloDoItem: 'nome' },
    campos: [
      campo('nome', 'Nome do cliente', 'texto', {
        obrigatorio: true,
        largo: true,
        naPlanilha: ['Nome', 'Cliente', 'Razão social'],
      }),
      campo('pessoa', 'O cliente é', 'escolha', {
        obrigatorio: true,
        opcoes: opcoes(['PJ', 'Empresa ou condomínio'], ['PF', 'Pessoa física']),
        naPlanilha: ['Tipo', 'PJ ou PF'],
      }),
      campo('cnpj', 'CNPJ', 'cnpj', { obrigatorio: true, mostrarSe: quando('pessoa', 'PJ') }),
      campo('cpf', 'CPF', 'cpf', { obrigatorio: true, mostrarSe: quando('pessoa', 'PF') }),
      campo('contato', 'Com quem falar', 'texto', { max: 80, naPlanilha: ['Contato'] }),
      campo('telefone', 'Telefone', 'telefone'),
      campo('email', 'E-mail', 'email'),
      ...camposDeEndereco.map(({ obrigatorio: _, ...doEndereco }) => doEndereco),
    ],
  },
  {
    id: 'postos',
    titulo: 'Postos de trabalho',
    forma: 'lista',
    item: { maximo: 1_000, tituloDoItem: 'nome', identidade: ['cliente', 'nome'] },
    campos: [
      campo('nome', 'Nome do posto', 'texto', { obrigatorio: true, largo: true, naPlanilha: ['Nome', 'Posto'] }),
      campo('cliente', 'Cliente', 'itemDaLista', { obrigatorio: true, lista: 'clientes' }),
      campo('fechaNoFeriado', 'Fecha nos feriados?', 'simNao'),
      ...camposDeEndereco,
    ],
  },
  {
    id: 'efetivo',
    titulo: 'Quantas pessoas cada posto tem',
    forma: 'lista',
    item: { maximo: 2_000, tituloDoItem: 'funcao', identidade: ['posto', 'funcao', 'escala', 'entrada'] },
    campos: [
      campo('posto', 'Posto', 'itemDaLista', { obrigatorio: true, lista: 'postos' }),
      campo('funcao', 'Função', 'texto', { obrigatorio: true, max: 120, naPlanilha: ['Cargo'] }),
      campo('quantidade', 'Quantas pessoas', 'inteiro', {
        obrigatorio: true,
        entre: [1, 999],
        naPlanilha: ['Quantidade'],
      }),
      campo('escala', 'Escala', 'escolha', {
        obrigatorio: true,
        opcoes: opcoes(...CATALOGO_DE_ESCALAS.map(({ tipo }) => [tipo, tipo] as const)),
      }),
      campo('entrada', 'Entrada', 'hora', { obrigatorio: true, naPlanilha: ['Início'] }),
      campo('saida', 'Saída', 'hora', { obrigatorio: true, naPlanilha: ['Fim', 'Término'] }),
    ],
  },
]
