/*
 * Declares the personnel questions, from the work location and time-clock rules to unions, job
 * titles and employees. The employee list leans on the registration importer: its column titles,
 * its reader of 'vinculo' and its detector of people who have left are plugged into the question,
 * and the sheet import calls on them while reading rows. Answer the companies first, because an
 * employee's 'empresa' cell is looked up among them and refused when not found. Job title and
 * department are free text here, not links to the lists 'cargos' and 'setores'.
 */
import { titulosDoCampo } from '@/cadastro/importacao/adivinharCampo'
import { lerQuemSaiuDaLista } from '@/cadastro/importacao/quemJaSaiu'
import { lerVinculo, vinculosDoCadastro } from '@/cadastro/vinculo'
import { FORMAS_DO_SALARIO } from '@/folha/parametros/formasDoSalario'
import type { PerguntaDaArea } from '../tipos'
import { campo, opcoes, opcoesSimNaoNaoSei, quando } from './construtores'

/**
 * Lowest and highest salary in cents, shared by the job and employee lists so that both accept the
 * same range: 1 is R$ 0,01 and 100_000_000 is R$ 1.000.000,00. Zero is out of range; an unknown
 * salary is left blank, since neither field is required.
 */
const SALARIOS: readonly [number, number] = [1, 100_000_000]

/**
 * The 'quando' conditions compare with stored option values, so the keys 'diaUtil' and 'diaFixo'
 * of FORMAS_DO_SALARIO must keep their names or the day fields stop appearing. 'lerOpcao' is tried
 * only after a cell matches no option value or label, and its result counts only if it is one of
 * 'opcoes'. 'deFora' gets the titles and rows of the whole sheet once and returns the check that
 * gives a row's reason to stay out. The keys given to 'titulosDoCampo' are the importer's own,
 * such as 'dataNasc' for 'nascimento' and 'tel' for 'telefone'.
 */
export const perguntasDoDp: readonly PerguntaDaArea[] = [
  {
    id: 'praca',
    titulo: 'Onde a maior parte da equipe trabalha',
    forma: 'unica',
    campos: [
      campo('uf', 'UF', 'uf', { obrigatorio: true }),
      campo('cidade', 'Cidade', 'texto', { obrigatorio: true, max: 80, dica: 'Dela saem os feriados.' }),
    ],
  },
  {
    id: 'ponto',
    titulo: 'Regras do ponto',
    forma: 'unica',
    campos: [
      campo('tolerancia', 'Tolerância de atraso (minutos)', 'inteiro', { obrigatorio: true, entre: [0, 60] }),
      campo('intervalo', 'Intervalo padrão (minutos)', 'inteiro', { obrigatorio: true, entre: [0, 120] }),
    ],
  },
  {
    id: 'pagamento',
    titulo: 'Dias de pagamento de cada empresa',
    forma: 'porEmpresa',
    campos: [
      campo('forma', 'Quando sai o salário', 'escolha', {
        obrigatorio: true,
        largo: true,
        opcoes: opcoes(...Object.entries(FORMAS_DO_SALARIO)),
      }),
      campo('diaUtil', 'Qual dia útil', 'inteiro', {
        obrigatorio: true,
        entre: [1, 5],
        mostrarSe: quando('forma', 'diaUtil'),
      }),
      campo('dia', 'Qual dia do mês', 'inteiro', {
        obrigatorio: true,
        entre: [1, 31],
        mostrarSe: quando('forma', 'diaFixo'),
      }),
      campo('temAdiantamento', 'Paga adiantamento (vale)?', 'simNao', { obrigatorio: true }),
      campo('diaDoAdiantamento', 'Dia do adiantamento', 'inteiro', {
        obrigatorio: true,
        entre: [1, 31],
        mostrarSe: quando('temAdiantamento', 'sim'),
      }),
    ],
  },
  {
    id: 'alimentacao',
    titulo: 'Programa de Alimentação do Trabalhador',
    forma: 'porEmpresa',
    campos: [
      campo('inscrita', 'A empresa está inscrita no PAT?', 'escolha', {
        obrigatorio: true,
        opcoes: opcoesSimNaoNaoSei,
      }),
    ],
  },
  {
    id: 'sindicatos',
    titulo: 'Sindicatos',
    forma: 'lista',
    item: { tituloDoItem: 'nome' },
    campos: [
      campo('nome', 'Nome do sindicato', 'texto', {
        obrigatorio: true,
        largo: true,
        naPlanilha: ['Nome', 'Sindicato'],
      }),
      campo('cnpj', 'CNPJ', 'cnpj'),
      campo('tipo', 'De quem é', 'escolha', {
        obrigatorio: true,
        opcoes: opcoes(['laboral', 'Dos empregados'], ['patronal', 'Das empresas']),
        naPlanilha: ['Tipo'],
      }),
      campo('categoria', 'Categoria', 'texto', {
        obrigatorio: true,
        dica: 'Como "vigilantes" ou "asseio e conservação".',
      }),
      campo('uf', 'UF', 'uf', { obrigatorio: true, naPlanilha: ['Estado'] }),
      campo('municipios', 'Municípios', 'textoLongo', { dica: 'Separados por vírgula. Em branco: o estado inteiro.' }),
    ],
  },
  {
    id: 'setores',
    titulo: 'Setores da empresa',
    forma: 'unica',
    campos: [
      campo('nomes', 'Setores', 'textoLongo', { obrigatorio: true, dica: 'Um por linha, ou separados por vírgula.' }),
    ],
  },
  {
    id: 'cargos',
    titulo: 'Cargos e salários',
    forma: 'lista',
    item: { maximo: 200, tituloDoItem: 'nome' },
    campos: [
      campo('nome', 'Cargo', 'texto', { obrigatorio: true, max: 120, naPlanilha: ['Nome', 'Função'] }),
      campo('cbo', 'CBO', 'digitos', { tamanho: 6 }),
      campo('salario', 'Salário base', 'dinheiro', { entre: SALARIOS, naPlanilha: ['Salário', 'Piso'] }),
    ],
  },
  {
    id: 'funcionarios',
    titulo: 'Funcionários',
    forma: 'lista',
    item: { maximo: 1_000, tituloDoItem: 'nome', deFora: lerQuemSaiuDaLista },
    campos: [
      campo('nome', 'Nome completo', 'texto', {
        obrigatorio: true,
        largo: true,
        max: 120,
        naPlanilha: titulosDoCampo('nome'),
      }),
      campo('cpf', 'CPF', 'cpf', { obrigatorio: true, naPlanilha: titulosDoCampo('cpf') }),
      campo('nascimento', 'Data de nascimento', 'data', { naPlanilha: titulosDoCampo('dataNasc') }),
      campo('empresa', 'Empresa', 'empresa', { obrigatorio: true, naPlanilha: titulosDoCampo('empresa') }),
      campo('cargo', 'Cargo', 'texto', { obrigatorio: true, max: 120, naPlanilha: titulosDoCampo('cargo') }),
      campo('setor', 'Setor', 'texto', { max: 80, naPlanilha: titulosDoCampo('setor') }),
      campo('admissao', 'Data de admissão', 'data', { obrigatorio: true, naPlanilha: titulosDoCampo('admissao') }),
      campo('vinculo', 'Vínculo', 'escolha', {
        obrigatorio: true,
        opcoes: vinculosDoCadastro,
        lerOpcao: lerVinculo,
        naPlanilha: titulosDoCampo('vinculo'),
      }),
      campo('salario', 'Salário', 'dinheiro', {
        entre: SALARIOS,
        dica: 'Em branco, vale o do cargo.',
        naPlanilha: titulosDoCampo('salario'),
      }),
      campo('telefone', 'Celular', 'telefone', { naPlanilha: titulosDoCampo('tel') }),
      campo('email', 'E-mail', 'email', { naPlanilha: titulosDoCampo('email') }),
    ],
  },
]
