/*
 * Declares the questions about the accountant and, company by company, the tax regime and rates.
 * The answer to 'regime' steers the form: the two Simples fields appear only for 'simples'.
 */
import type { PerguntaDaArea } from '../tipos'
import { campo, opcoes, quando } from './construtores'

/**
 * 'anexo' is required once shown, while 'aliquotaDoSimples' may stay blank. 'fap' has the
 * 'percentual' type yet is a factor between 0.5 and 2, not a share of 100. For 'cnae', 8011-1/01
 * is 8011101, the seven digits 'tamanho' asks for.
 */
export const perguntasDoFiscal: readonly PerguntaDaArea[] = [
  {
    id: 'contador',
    titulo: 'Contador responsável',
    forma: 'unica',
    campos: [
      campo('nome', 'Nome do contador', 'texto', { obrigatorio: true, max: 120 }),
      campo('email', 'E-mail do contador', 'email', {
        obrigatorio: true,
        dica: 'É para ele que vai o convite da área do contador.',
      }),
    ],
  },
  {
    id: 'tributos',
    titulo: 'Tributos de cada empresa',
    forma: 'porEmpresa',
    campos: [
      campo('regime', 'Regime tributário', 'escolha', {
        obrigatorio: true,
        opcoes: opcoes(['simples', 'Simples Nacional'], ['presumido', 'Lucro presumido'], ['real', 'Lucro real']),
      }),
      campo('anexo', 'Anexo do Simples', 'escolha', {
        obrigatorio: true,
        opcoes: opcoes(['I-III', 'Anexos I a III'], ['IV', 'Anexo IV (vigilância, limpeza e conservação)']),
        mostrarSe: quando('regime', 'simples'),
      }),
      campo('aliquotaDoSimples', 'Alíquota efetiva do Simples (%)', 'percentual', {
        entre: [0, 100],
        mostrarSe: quando('regime', 'simples'),
      }),
      campo('cnae', 'CNAE preponderante', 'digitos', { tamanho: 7, dica: 'Os 7 números, como 8011-1/01.' }),
      campo('fap', 'FAP do ano', 'percentual', { entre: [0.5, 2], dica: 'De 0,5 a 2. Está no portal do FAP.' }),
      campo('iss', 'ISS do município (%)', 'percentual', { entre: [0, 100] }),
      campo('inscricaoMunicipal', 'Inscrição municipal', 'texto', { max: 30 }),
    ],
  },
]
