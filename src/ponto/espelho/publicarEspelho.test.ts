/*
 * Checks when publishing a time sheet again replaces the one on the portal and its answer. Both
 * tests use one in-memory setup of five people and the real publishing function against the test
 * server. What decides is the person's punches: new names for company, post or person leave the
 * published sheet alone, a corrected punch replaces it. The tests share the server's data and run
 * in order, the second starting from the answers the first left behind.
 */
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { DocumentoPublicado } from '@/comunicacao/publicados/publicado'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { batidasDoTexto } from '../frequencia/paraTestes'
import { montadorDoEspelho } from './linhasDoEspelho'
import { publicarEspelho } from './publicarEspelho'
import type { EspelhosDoMes } from './useEspelhosDoMes'

const { servidor } = await entrarNoAmbienteDeTeste('RH')
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * Already in alphabetical order, which lets the sorted answers be compared with it directly.
 */
const QUADRO = ['ana', 'bia', 'caio', 'davi', 'eva']

interface Mudanca {
  empresa: string
  posto: string
  sobrenome?: string
  /** De quem se corrigiu uma batida. */
  corrigida?: string
}

/**
 * Builds the staff and their November data from scratch on each call, so two calls differ just by
 * what `Mudanca` says.
 */
function espelhosDoQuadro({ empresa, posto, sobrenome = '', corrigida }: Mudanca) {
  const pessoas = QUADRO.map(
    id => ({ id, nome: `${id}${sobrenome}`, status: 'Ativo', admissao: '2026-10-01', empresaId: 'e' }) as Funcionario,
  )
  const postos = [{ id: 'p', nome: posto }] as Posto[]
  const escala = { postoId: 'p', status: 'Ativo', tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00' }
  const montador = montadorDoEspelho({
    mes: '2026-11',
    agora: new Date('2026-12-03T12:00Z'),
    postos,
    clientes: [],
    empresas: [{ id: 'e', nome: empresa, cnpj: '11222333000181' }] as Empresa[],
    calendarios: calendariosDosPostos(postos, null),
    escalas: QUADRO.map(funcionarioId => ({ id: funcionarioId, funcionarioId, ...escala }) as Lotacao),
  })
  // The corrected person leaves at 17:30 instead of 17:00 on one day, half an hour that is enough
  // to make it a different sheet.
  const batidas = (id: string) => batidasDoTexto(id === corrigida ? 'E08:00 S17:30' : 'E08:00 S17:00', '2026-11-10')
  const registros = {
    pontos: new Map(QUADRO.map(id => [id, batidas(id)])),
    ajustes: new Map(),
    ocorrencias: new Map(),
    ferias: new Map(),
  }
  // Stands in for the screen's own reader: the shifts come in from the caller, the rest from the
  // records above.
  const comTurnos: EspelhosDoMes['comTurnos'] = (pessoa, turnos) => montador.linhaDe(pessoa, registros, turnos)
  return { pessoas, espelhos: { mes: '2026-11', linhas: [], registros, comTurnos } satisfies EspelhosDoMes }
}

async function publicarTodoOQuadro(mudanca: Mudanca) {
  const { pessoas, espelhos } = espelhosDoQuadro(mudanca)
  const publicados: string[] = []
  // People are published one after another, so the ids come back in the order of `QUADRO`.
  for (const pessoa of pessoas)
    if ((await publicarEspelho(pessoa, espelhos, 'RH')) === 'publicado') publicados.push(pessoa.id)
  // The server's triggers run after the writes, and the assertions that follow read what they
  // leave.
  await servidor.gatilhos.esperar()
  return publicados
}

test('todos concordaram, a empresa muda de nome e publica-se de novo todo o quadro: só responde outra vez quem tem outro ponto', async () => {
  const noPortal = () => servidor.banco.buscar<DocumentoPublicado>(`${RAIZ}/documentos_publicados`)
  const quemRespondeu = async () =>
    (await noPortal()).flatMap(papel => (papel.ciencia ? papel.funcionarioId : [])).sort()
  for (const id of QUADRO) await servidor.banco.gravar(`${RAIZ}/funcionarios/${id}`, { nome: id, empresaId: 'e' })
  expect(await publicarTodoOQuadro({ empresa: 'Alfa Serviços', posto: 'Portaria' })).toEqual(QUADRO)
  // Each answer carries the hash of the very document it answers, as an agreement to that content.
  for (const { id, hash } of await noPortal())
    await servidor.banco.mesclar(`${RAIZ}/documentos_publicados/${id}`, {
      ciencia: { resposta: 'concordo', em: '2026-12-03T11:12:00Z', uid: 'u', hash },
    })

  const outroNome = { empresa: 'Beta Facilities S.A.', posto: 'Portaria Norte', sobrenome: ' Lima' }
  // Company, post and surname all changed, yet nothing is published and the five answers stand.
  expect(await publicarTodoOQuadro(outroNome)).toEqual([])
  expect(await quemRespondeu()).toEqual(QUADRO)

  expect(await publicarTodoOQuadro({ ...outroNome, corrigida: 'caio' })).toEqual(['caio'])
  expect(await quemRespondeu()).toEqual(QUADRO.filter(id => id !== 'caio'))
  // Replacing an answered sheet keeps the old one aside. There is exactly one, and its HTML still
  // names the first company, because it is the paper caio agreed to and not the renamed one.
  const [guardado, ...mais] = await servidor.banco.buscar<{ html: string }>(`${RAIZ}/papeis_respondidos`)
  expect(mais).toEqual([])
  expect(guardado).toMatchObject({ funcionarioId: 'caio', ciencia: { resposta: 'concordo' } })
  expect(guardado!.html).toContain('Alfa Serviços')
})

test('a transferência que se soube depois, ou se desfez, não põe no portal um segundo espelho do mês, nem pede outra resposta', async () => {
  const doDavi = () =>
    servidor.banco.buscar<DocumentoPublicado>(`${RAIZ}/documentos_publicados`, {
      filtros: [['funcionarioId', '==', 'davi']],
    })
  // The earlier company ends in October, so November belongs to company "f", while the first test
  // published it under "e".
  const passouEmOutubro = { transferenciaId: 't', empresaId: 'e', ate: '2026-10', ultimoDia: '2026-10-31' }
  const transferido = { empresaId: 'f', empresasAnteriores: [passouEmOutubro] }
  const publicar = (empresas: Partial<Funcionario>, corrigida?: string) => {
    const { pessoas, espelhos } = espelhosDoQuadro({
      empresa: 'Alfa',
      posto: 'Portaria',
      ...(corrigida && { corrigida }),
    })
    return publicarEspelho({ ...pessoas.find(({ id }) => id === 'davi')!, ...empresas }, espelhos, 'RH')
  }
  // A different company with the same punches is not a new sheet, so the agreement from the first
  // test remains.
  expect(await publicar(transferido)).toBe('igual')
  expect(await doDavi()).toMatchObject([{ ciencia: { resposta: 'concordo' } }])
  // With the punch corrected, the same document moves to the new company and loses its answer.
  expect(await publicar(transferido, 'davi')).toBe('publicado')
  expect(await doDavi()).toMatchObject([{ empresaId: 'f', ciencia: null }])

  const [{ id }] = (await doDavi()) as [DocumentoPublicado & { id: string }]
  // Starting from an empty portal covers the other direction: published first under "f", then the
  // transfer is undone, and there must still be one document.
  await servidor.banco.apagar(`${RAIZ}/documentos_publicados/${id}`)
  expect(await publicar(transferido)).toBe('publicado')
  expect(await publicar({ empresaId: 'e' })).toBe('igual')
  expect(await doDavi()).toHaveLength(1)
})
