/*
 * Checks the two readers that decide what to do with people who have left or are leaving.
 * lerQuemJaSaiu gives the reason to keep a row out, or an empty text to let it in;
 * lerQuemEstaDeSaida gives the note to check for a row that entered. Both take the columns first
 * and return a function to call with the cells of a row. Cases about the future are computed from
 * hoje(), so they do not expire.
 */
import { expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr, mesBr } from '@/data/calendario/textos'
import type { Funcionario } from '../tipos'
import type { ColunaDaPlanilha } from './lerPlanilha'
import { lerQuemEstaDeSaida, lerQuemJaSaiu } from './quemJaSaiu'

/**
 * The last test looks the record up by these same digits without punctuation, so the two must
 * change together.
 */
const CPF = '529.982.247-25'
const colunasDe = (titulos: readonly string[]) =>
  titulos.map((cabecalho, indice): ColunaDaPlanilha => {
    // Exit dates and situations get no field of their own, so the readers have to recognise them
    // by cabecalho.
    const campo = cabecalho === 'CPF' ? 'cpf' : cabecalho === 'Admissão' ? 'admissao' : 'ignorar'
    return { campo, cabecalho, indice, confianca: 1, amostras: [] }
  })

// A past exit date weighs more than the situation, even "Ativo". A date that cannot be, such as
// 00/00/0000 or 31/12/9999, is passed over and the situation decides. Full dates come out as
// day/month/year, the serial 45056 included (10/05/2023), while 05/2023 or mai/23 are quoted as
// written. An exit earlier than the admission does not count.
test.each<[Record<string, string>, string]>([
  [{ Demissão: '10/05/2023', Situação: 'Demitido' }, 'já saiu, em 10/05/2023'],
  [{ 'Dt. Desligamento': '2023-05-10' }, 'já saiu, em 10/05/2023'],
  [{ 'Data Demis.': '10/05/23', Status: 'Ativo' }, 'já saiu, em 10/05/2023'],
  [{ 'Data de saída': '10/05/2023' }, 'já saiu, em 10/05/2023'],
  [{ 'Data da dispensa': '10/05/2023' }, 'já saiu, em 10/05/2023'],
  [{ Situação: 'Óbito' }, 'já saiu: a planilha diz “Óbito”'],
  [{ Situação: 'Demitido' }, 'já saiu: a planilha diz “Demitido”'],
  [{ 'Sit.': '7 - Rescisão', Demissão: '00/00/0000' }, 'já saiu: a planilha diz “7 - Rescisão”'],
  [{ 'Situação do empregado': 'INATIVA' }, 'já saiu: a planilha diz “INATIVA”'],
  [{ Demissão: '05/2023' }, 'já saiu, em 05/2023'],
  [{ Demissão: 'mai/23' }, 'já saiu, em mai/23'],
  [{ Demissão: '2023-05' }, 'já saiu, em 2023-05'],
  [{ Admissão: '01/03/2020', Demissão: '05/15/2023' }, 'já saiu, em 05/15/2023'],
  [{ Demissão: '45056' }, 'já saiu, em 10/05/2023'],
  [{ Demitido: 'Sim' }, 'já saiu: a planilha diz “Demitido: Sim”'],
  [{ 'Ativo?': 'Não' }, 'já saiu: a planilha diz “Ativo?: Não”'],
  // Quem sai hoje ou depois ainda trabalha, ainda que a situação já diga que não.
  [{ Demissão: hoje(), Situação: 'Demitido' }, ''],
  [{ Demissão: somarDias(hoje(), 10) }, ''],
  [{ Demissão: mesBr(hoje().slice(0, 7)) }, ''],
  [{ Situação: 'Afastado', Demissão: '' }, ''],
  [{ Ativo: 'Sim', Demitido: 'Não' }, ''],
  [{ Situação: 'Ativo', 'Status do plano de saúde': 'Inativo' }, ''],
  [{ Situação: 'Férias' }, ''],
  [{ Situação: 'Aviso de demissão' }, ''],
  [{ 'Situação militar': 'Dispensado', 'Saída para férias': '10/05/2023', 'Exame demissional': '10/05/2023' }, ''],
  // O dia que não há, e a saída do contrato anterior.
  [{ Demissão: '30/12/1899' }, ''],
  [{ Demissão: '31/12/9999', Situação: 'Demitido' }, 'já saiu: a planilha diz “Demitido”'],
  [{ Admissão: '01/08/2025', Demissão: '10/05/2023', Situação: 'Ativo' }, ''],
])('%j: "%s"', (linha, motivo) => {
  // Object.keys and Object.values follow the same order, which keeps each cell under its title.
  // The empty Map means that nobody in the sheet is registered yet.
  const celulas = Object.values(linha)
  expect(lerQuemJaSaiu({ colunas: colunasDe(Object.keys(linha)), linhas: [celulas] }, new Map())(celulas)).toBe(motivo)
})

/**
 * Kept in the form the record uses, because one case puts it in desligamentoEm; diaBr turns it
 * into what the sheet and the message show.
 */
const DAQUI_A_DIAS = somarDias(hoje(), 14)
const PREENCHA = `sai em ${diaBr(DAQUI_A_DIAS)}: preencha o “Último dia trabalhado” em “Saída”, na ficha`

// The third item is what the record already holds. The note disappears when the record has the
// same exit date or is already "Desligado", as there is nothing left to fill in or confirm.
test.each<[Record<string, string>, string, Partial<Funcionario>?]>([
  [{ Demissão: diaBr(DAQUI_A_DIAS), Situação: 'Aviso prévio' }, PREENCHA],
  [{ Demissão: diaBr(DAQUI_A_DIAS), Situação: 'Demitido' }, PREENCHA, { status: 'Ativo' }],
  [{ Demissão: diaBr(DAQUI_A_DIAS) }, '', { desligamentoEm: DAQUI_A_DIAS }],
  [{ Situação: 'Transferido' }, 'a planilha diz “Transferido”: confira se ainda trabalha aqui'],
  [{ Situação: '5 - Contrato encerrado' }, 'a planilha diz “5 - Contrato encerrado”: confira se ainda trabalha aqui'],
  [{ Situação: 'Transferido' }, '', { status: 'Desligado' }],
  [{ Situação: 'Afastamento cessado' }, ''],
  [{ Situação: 'Normal' }, ''],
  [{ Situação: 'Efetivo', Demissão: '31/12/9999' }, ''],
])('%j entra, e a conferir fica "%s"', (linha, motivo, ficha) => {
  const [colunas, celulas] = [colunasDe(Object.keys(linha)), Object.values(linha)]
  // The note makes sense only for a row that enters, so this is checked first.
  expect(lerQuemJaSaiu({ colunas, linhas: [celulas] }, new Map())(celulas)).toBe('')
  expect(lerQuemEstaDeSaida(colunas)(celulas, ficha && { id: 'ana', nome: 'Ana', ...ficha })).toBe(motivo)
})

test('de quem também aqui saiu, serve a linha que há: a do contrato que acabou, só se não houver outra', () => {
  const colunas = colunasDe(['CPF', 'Situação'])
  const [antiga, nova] = [
    [CPF, 'Demitido'],
    [CPF, 'Ativo'],
  ]
  const saiu: Funcionario = { id: 'ana', nome: 'Ana Lima', cpf: CPF, status: 'Desligado' }
  // The row judged is the old one in each call; only the rows around it and the record change.
  const ficaDeFora = (linhas: string[][], ficha: Funcionario) =>
    !!lerQuemJaSaiu({ colunas, linhas }, new Map([['52998224725', ficha]]))(antiga!)
  // Alone, the "Demitido" row agrees with a record that is also "Desligado", so it is used. Next
  // to an "Ativo" row for the same CPF it stays out, and it also stays out, even alone, when the
  // record says the person is active.
  expect(ficaDeFora([antiga!], saiu)).toBe(false)
  expect(ficaDeFora([antiga!, nova!], saiu)).toBe(true)
  expect(ficaDeFora([antiga!], { ...saiu, status: 'Ativo' })).toBe(true)
})
