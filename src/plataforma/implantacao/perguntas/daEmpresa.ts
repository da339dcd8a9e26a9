/*
 * Declares, as read-only data, a list of companies and an eSocial form asked once per company. For
 * the list, the spreadsheet import uses these same definitions to match columns and check cells,
 * so changing a label, an id or a flag also changes which sheets are accepted.
 */
import type { PerguntaDaArea } from '../tipos'
import { campo, camposDeEndereco, quando } from './construtores'

/** A lista cujos itens respondem as perguntas por empresa e enchem os campos "empresa". */
export const EMPRESAS_DO_GRUPO = 'empresas'

/**
 * 'desde' is required only while it is shown: with 'jaEnvia' at 'sim' a blank month is missing,
 * with 'nao' it is not.
 */
export const perguntasDaEmpresa: readonly PerguntaDaArea[] = [
  {
    id: EMPRESAS_DO_GRUPO,
    titulo: 'Empresas do grupo',
    forma: 'lista',
    item: { tituloDoItem: 'nome' },
    campos: [
      campo('nome', 'Razão social', 'texto', {
        obrigatorio: true,
        largo: true,
        dica: 'Como está no cartão CNPJ.',
        naPlanilha: ['Nome', 'Empresa'],
      }),
      campo('cnpj', 'CNPJ', 'cnpj', { obrigatorio: true }),
      campo('nomeFantasia', 'Nome fantasia', 'texto'),
      campo('telefone', 'Telefone', 'telefone'),
      campo('email', 'E-mail', 'email', { dica: 'O que sai nos documentos da empresa.' }),
      ...camposDeEndereco,
    ],
  },
  {
    id: 'esocial',
    titulo: 'eSocial de cada empresa',
    forma: 'porEmpresa',
    campos: [
      campo('abertura', 'Abertura do CNPJ', 'data', { dica: 'Está no cartão CNPJ.' }),
      campo('jaEnvia', 'Já envia o eSocial por outro sistema?', 'simNao', { obrigatorio: true }),
      campo('desde', 'Desde que mês', 'mes', { obrigatorio: true, mostrarSe: quando('jaEnvia', 'sim') }),
      campo('sistemaAnterior', 'Nome do outro sistema', 'texto', { max: 80, mostrarSe: quando('jaEnvia', 'sim') }),
    ],
  },
]
