/*
 * Checks that the month's checkup names the people whose agreement raise has not reached their
 * record, and that it stops once the raise is registered. Each check builds a small company in
 * memory, calculates the month and looks for one finding by its key. One person should be named;
 * the others each have a different reason to stay out.
 */
import { Instante } from '@nuvem/comum/valores'
import { expect, test } from 'vitest'
import { registrarMudancaDeContrato } from '@/cadastro/contrato/registrarMudanca'
import type { Funcionario } from '@/cadastro/tipos'
import { convencao, SINDICATOS, versoes } from '@/convencoes/regua/paraTestes'
import type { Dia, Mes } from '@/data/calendario/dias'
import { calcularMesDeUmaVez } from '../calculo/calcularMes'
import { contextoDoAcervo } from '../calculo/contextoDoAcervo'
import { checkupDoMes } from './checkupDoMes'

/* A convenção dos vigilantes dá 6% desde 1º de maio. Alguém escreveu o percentual, e ninguém registrou o reajuste. */

const SEIS_POR_CENTO = convencao('cct', {
  versoes: versoes(
    { reajuste: { percentual: 6 }, bibliotecaConvencaoId: 'tabela' },
    { vigenteDe: '2026-05-01', vigenteAte: '2027-04-30' },
  ),
})
const TABELA = { id: 'tabela', nome: 'Tabela', vigenteDe: '2026-05-01' }
/**
 * The same table with a floor of R$ 2.000,00 for the job; its id is the one the agreement's
 * version points to.
 */
const PISO = { ...TABELA, tabelaDeFuncoes: [{ nome: 'Vigilante', centavos: 2000_00 }] }

/**
 * By default, someone hired long before the raise and paid R$ 2.800,00, above the floor. The
 * fields given come last and replace these.
 */
const vigilante = (nome: string, campos: Partial<Funcionario> = {}) => ({
  ...{ id: nome, nome, cargo: 'Vigilante', empresaId: 'e1', status: 'Ativo', admissao: '2023-08-01' },
  ...{ vinculo: 'CLT - Prazo Indeterminado', salarioCentavos: 2800_00 },
  ...campos,
})

/**
 * Returns the finding, or undefined when nobody is waiting. The job gives the union category and
 * the schedule gives the posto with its city, so each person needs a schedule here.
 */
async function esperam(competencia: Mes, hoje: Dia, funcionarios: object[]) {
  const colecoes: Record<string, object[]> = {
    funcionarios,
    sindicatos: SINDICATOS,
    instrumentos: [SEIS_POR_CENTO],
    convencoes: [PISO],
    empresas: [{ id: 'e1', nome: 'Guarda' }],
    config: [{ id: 'dp', cargos: [{ nome: 'Vigilante', categoriaSindical: 'vigilancia patrimonial' }] }],
    postos: [{ id: 'p', uf: 'RJ', municipio: 'Maricá' }],
    escalas: funcionarios.map(ficha => ({
      ...{ id: (ficha as Funcionario).id, funcionarioId: (ficha as Funcionario).id },
      ...{ postoId: 'p', status: 'Ativo', tipoJornada: '5x2' },
    })),
  }
  // A collection not listed above reads as empty instead of failing.
  const acervo = <T>(colecao: string) => (colecoes[colecao] ?? []) as T[]
  const contexto = contextoDoAcervo(acervo, { competencia, empresaId: 'e1', hoje })
  const { achados } = await checkupDoMes(contexto, calcularMesDeUmaVez(contexto))
  return achados.find(({ chave }) => chave === 'reajuste-por-registrar')
}

test('cada mês diz quem ainda espera o reajuste da convenção, até ele estar na ficha', async () => {
  const marina = vigilante('Marina')
  const pedido = {
    ...{ motivo: 'dissidio', motivoTexto: 'cct', aPartirDe: '2026-06-20', dtEf: '2026-05-01' },
    novo: { salarioCentavos: 2968_00 },
  } as const
  // R$ 2.800,00 plus 6% is R$ 2.968,00. The change is registered on 20 June but takes effect on 1
  // May, the day the agreement gives the raise.
  const mudanca = registrarMudancaDeContrato(marina as Funcionario, pedido, { em: '2026-06-20' }, '2026-06-20')
  const reajustada = { ...marina, salarioCentavos: 2968_00, vigenciasContratuais: mudanca.ok && mudanca.lista }
  // Why each stays out, in order: pay of R$ 1.500,00 is under the floor; admission came after 1
  // May; an apprentice; a record created on 20 May, already after the raise was due; and a rise
  // from R$ 2.500,00 to R$ 2.800,00 on 2 May, which is 12% and covers the 6%.
  const outros = [
    vigilante('Abaixo do piso', { salarioCentavos: 1500_00 }),
    vigilante('Entrou depois', { admissao: '2026-05-11' }),
    vigilante('Aprendiz', { vinculo: 'Jovem Aprendiz' }),
    vigilante('Veio de outro sistema', { criadoEm: Instante.deData(new Date('2026-05-20T12:00:00Z')) }),
    vigilante('Já ganha mais', {
      vigenciasContratuais: [
        {
          ...{ aPartirDe: '2026-05-02', dtEf: null, motivo: 'aumento', em: '' },
          ...{ antes: { salarioCentavos: 2500_00 }, muda: { salarioCentavos: 2800_00 } },
        },
      ],
    }),
  ]
  // April comes before the raise takes effect, so nobody is waiting, even looking from May.
  expect(await esperam('2026-04', '2026-05-04', [marina, ...outros])).toBeUndefined()
  // The wait does not expire: Marina is named in the first month of the raise and still in
  // November.
  for (const [mes, hoje] of [
    ['2026-05', '2026-06-02'],
    ['2026-11', '2026-12-02'],
  ] as const)
    expect(await esperam(mes, hoje, [marina, ...outros])).toMatchObject({
      ...{ nivel: 'ressalva', casos: ['Marina'] },
      texto:
        '1 pessoa com o reajuste da convenção por registrar: em Sindicatos e Convenções, abra a "Prévia do reajuste".',
    })
  // With the raise on her record the finding disappears, and the others still do not bring it
  // back.
  expect(await esperam('2026-06', '2026-07-02', [reajustada, ...outros])).toBeUndefined()
})
