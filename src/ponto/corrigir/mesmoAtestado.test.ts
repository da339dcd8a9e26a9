/*
 * Checks when launching a single day of `atestado` also returns the advice to register the whole
 * leave. Each case stores one earlier record, launches the Tuesday and compares the returned text,
 * which depends on the last day the person should have worked.
 */
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { gravarAjusteDoDia } from './gravarAjusteDoDia'

const { servidor } = await entrarNoAmbienteDeTeste('RH')
const raiz = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * Waits for the server's triggers to finish, so that the next step sees their effects.
 */
const gravar = async (caminho: string, dados: object) => {
  await servidor.banco.mesclar(`${raiz}/${caminho}`, dados)
  await servidor.gatilhos.esperar()
}
await gravar('postos/p', { nome: 'Portaria' })

/**
 * Monday the 7th is a national holiday, so on a 5x2 schedule the last working day before Tuesday
 * the 8th is this Friday.
 */
const SEXTA = '2026-09-04'
const TERCA_DEPOIS_DO_FERIADO = '2026-09-08'
const atestado = (status: string, resto = {}) => ({ data: SEXTA, status, ...resto })

test.each([
  ['um dia em Frequência', 'frequencia_ajustes', atestado('atestado'), true],
  ['um dia na agenda, por aprovar', 'ocorrencias', atestado('Atestado', { aprovacao: 'pendente' }), true],
  ['um abono', 'frequencia_ajustes', atestado('abono'), false],
  ['uma folga concedida', 'ocorrencias', atestado('Atestado', { folga: true }), false],
  ['o atestado na quinta, e trabalho na sexta', 'ocorrencias', atestado('Atestado', { data: '2026-09-03' }), false],
])(
  'o atestado lançado dia a dia manda registrar o inteiro: antes dele, %s',
  async (pessoa, colecao, registro, avisa) => {
    // One id per case, taken from its title, keeps the records of one row away from the others.
    const funcionarioId = pessoa.replace(/\W/g, '')
    await gravar(`escalas/${funcionarioId}`, { funcionarioId, postoId: 'p', status: 'Ativo', tipoJornada: '5x2' })
    await gravar(`${colecao}/${funcionarioId}_${registro.data}`, { funcionarioId, ...registro })
    const aMais = await gravarAjusteDoDia(funcionarioId, TERCA_DEPOIS_DO_FERIADO, 'atestado', '', {
      uid: 'u',
      nome: 'Rita',
    })
    expect(aMais).toBe(
      avisa ? 'Se é o mesmo atestado, registre-o inteiro em Ausências: é por ele que se conta o prazo do INSS.' : '',
    )
  },
)
