/*
 * Builds a made-up payslip whose lines, totals and líquido agree with each other. The caller picks
 * the type, the company and the month; person, lines, totals and extras stay the same whatever the
 * type. Proventos of 250240, 75072 and 23891 give 349203; descontos of 27458, 15014 and 6050 give
 * 48522; the líquido is what remains, 300681. Whoever changes a line must change the total, the
 * líquido and the bases with it: baseIrrf, for one, is 349203 − 27458 = 321745.
 */
import type { Mes } from '@/data/calendario/dias'
import type {
  DocumentoDePagamento,
  EmpresaDoContracheque,
  ExtrasDoContracheque,
  TipoDeDocumentoDePagamento,
} from './documento'

/**
 * Used both as the printed code and as the end of the address, so that the two match. Where there
 * is no browser location, the address is just the path starting with /v/.
 */
const CODIGO = 'EXEM-PLO1'

/**
 * One object shared by the documents built here, so it must not be changed in place. Its dates are
 * fixed and don't follow a competencia other than the default. The figures rest on the salary of
 * 250240: primeiraParcela is 250240 × 10/12 ÷ 2 = 104267, the informe has twelve times the salary
 * (3002880) and twelve times the INSS (329496), and the benefit discounts repeat the 15014 and
 * 6050 of the lines. The holiday has 30 days counting both ends.
 */
const EXTRAS: ExtrasDoContracheque = {
  mesAnterior: { liquido: 279441 },
  bancoDeHoras: '+6:30',
  feriasAVencer: 'vencem em 03/2027',
  espelho: {
    linhas: ['01/10 qua', '03/10 sex'].map(dia => ({ dia, batidas: '07:00 · 19:00' })),
    resumo: [
      { rotulo: 'Horas trabalhadas', valor: '180:00' },
      { rotulo: 'Noturnas', valor: '42:00' },
      { rotulo: 'Faltas', valor: '0' },
    ],
  },
  ferias: {
    aquisitivo: '04/03/2025 a 03/03/2026',
    gozoInicio: '2026-10-05',
    gozoFim: '2026-11-03',
    retorno: '2026-11-04',
    dias: 30,
  },
  decimo: { avos: 10, primeiraParcela: 104267 },
  adiantamento: { descontaEm: '2026-10' },
  rescisao: {
    motivo: 'Dispensa sem justa causa',
    aviso: 'Indenizado',
    desligamento: '2026-10-20',
    projecao: '2026-11-22',
  },
  intermitente: {
    convocacoes: [{ inicio: '2026-10-03', fim: '2026-10-05', local: 'Evento de exemplo', horas: '30 h' }],
  },
  beneficio: {
    itens: [
      { nome: 'Vale-transporte', quantidade: '22 dias × 2 viagens', valor: 26400, desconto: 15014 },
      { nome: 'Vale-refeição', quantidade: '22 dias', valor: 60500, desconto: 6050 },
    ],
  },
  anual: {
    meses: ['2026-01', '2026-02', '2026-03'],
    linhas: [
      { descricao: 'Salário', valores: [250240, 250240, 250240], total: 750720, tipo: 'provento' },
      { descricao: 'INSS', valores: [27458, 27458, 27458], total: 82374, tipo: 'desconto' },
    ],
  },
  informe: {
    anoCalendario: '2026',
    rendimentos: 3002880,
    previdenciaOficial: 329496,
    irRetido: 0,
    isentos: [],
    exclusivos: [{ descricao: '13º salário', valor: 250240 }],
    responsavel: 'Departamento Pessoal',
  },
}

/** Um documento fictício com todas as seções, para ver qualquer modelo. Sem `origem`, nunca se publica. */
export const contrachequeDeExemplo = (
  tipo: TipoDeDocumentoDePagamento,
  empresa: EmpresaDoContracheque,
  competencia: Mes = '2026-10',
): DocumentoDePagamento => ({
  tipo,
  competencia,
  empresa,
  pessoa: {
    nome: 'Maria Exemplo da Silva',
    matricula: '000123',
    cargo: 'Vigilante',
    cbo: '517330',
    admissao: '2024-03-04',
    cpf: '***.000.000-**',
    posto: 'Posto de exemplo',
    banco: 'Banco · conta final 0000',
  },
  verbas: [
    { codigo: '001', descricao: 'Salário', referencia: '30/30 avos', provento: 250240 },
    {
      codigo: '025',
      descricao: 'Adicional de periculosidade',
      referencia: '30%',
      provento: 75072,
      comoFoiCalculado: '30% sobre o salário-base',
    },
    {
      codigo: '040',
      descricao: 'Adicional noturno',
      referencia: '42:00 h',
      provento: 23891,
      comoFoiCalculado: '42 h noturnas × 20% sobre a hora de R$ 14,22',
    },
    { codigo: '903', descricao: 'INSS', referencia: null, desconto: 27458 },
    { codigo: '604', descricao: 'Vale-transporte', referencia: '22 dias', desconto: 15014 },
    { codigo: '600', descricao: 'Vale-refeição', referencia: '22 dias', desconto: 6050 },
  ],
  totalProventos: 349203,
  totalDescontos: 48522,
  liquido: 300681,
  bases: {
    salarioBase: 250240,
    baseInss: 349203,
    baseFgts: 349203,
    fgtsMes: 27936,
    baseIrrf: 321745,
    dependentesIrrf: 0,
  },
  mensagens: ['Exemplo: este é um contracheque fictício para a prévia do modelo.'],
  pagamento: { data: '2026-11-05', forma: 'deposito' },
  autenticidade: { codigo: CODIGO, url: `${globalThis.location?.origin ?? ''}/v/${CODIGO}`, qrSvg: null },
  extras: EXTRAS,
})
