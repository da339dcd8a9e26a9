/*
 * Checks, against a test server, that deleting a patrol that was run keeps its past report intact,
 * while one that was not run is erased. The report's visible text is captured before the deletion
 * and compared afterwards. Attempts to change the type, delete directly or reactivate are expected
 * to be refused along the way.
 */
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { deleteItem, updateItem } from '@/data/gravacao/itens'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { limitesDaJanela } from '../baseamento/janelas'
import { montarRelatorioDeRondas } from '../baseamento/papel/relatorioDeRondas'
import { carimbarRegra } from '../fazer/rondaRegra'
import type { ExecucaoRonda, Ronda } from '../tipos'
import { excluirRonda } from './excluirRonda'

const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
const { banco, gatilhos } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * Five days back, so the window has ended whatever the time of day the test runs.
 */
const DIA = somarDias(hoje(), -5)

/**
 * From 20:00 to 23:20 is 200 minutes, the base of the percentage checked below.
 */
const janela = { id: 'j', inicio: '20:00', fim: '23:20', pontoIds: ['a'], toleranciaMin: 0 }
const ronda: Ronda = {
  id: 'feita',
  nome: 'Viatura',
  tipo: 'permanencia',
  clienteId: 'c1',
  postoId: 'p1',
  funcionarioId: null,
  funcionarioNome: null,
  visivelA: ['p1'],
  checkpoints: [{ id: 'a', nome: 'Norte', lat: -22, lng: -43, raioM: 100, ordem: 1 }],
  janelasBase: [janela],
  status: 'Ativo',
}
const { deMs } = limitesDaJanela(DIA, janela)
/**
 * Minutes are counted from the window's start, so aos(180) is 23:00. The trail has a sample every
 * 5 minutes: indexes 0 to 36 are at the point and later ones a degree away, which gives 180 / 200
 * = 90%.
 */
const aos = (minuto: number) => new Date(deMs + minuto * 60_000).toISOString()
/** No ponto em 180 dos 200 minutos da janela. */
const volta = {
  rondaId: 'feita',
  rondaNome: 'Viatura',
  clienteId: 'c1',
  postoId: 'p1',
  funcionarioNome: 'Rui',
  data: DIA,
  iniciadaEm: aos(0),
  finalizadaEm: aos(200),
  status: 'concluida',
  passagens: [],
  totalCheckpoints: 1,
  trilha: Array.from({ length: 40 }, (_, i) => ({ lat: i <= 36 ? -22 : -23, lng: -43, em: aos(i * 5) })),
  ultimaPosicao: { lat: -23, lng: -43, em: aos(199) },
  regra: carimbarRegra(ronda, aos(0)),
}

/**
 * Reads both collections again on each call, so the comparison reflects what is stored at that
 * moment.
 */
async function papel(): Promise<string> {
  const rondas = await banco.buscar<Ronda>(`${RAIZ}/rondas`)
  const execucoes = await banco.buscar<ExecucaoRonda>(`${RAIZ}/rondas_execucoes`)
  const doDia = { inicio: DIA, fim: DIA, horaDe: '00:00', horaAte: '23:59' }
  const doCliente = { clienteId: 'c1', clienteNome: 'Praça Um', postoNome: null, layout: { empresa: 'Atalaia' } }
  const html = montarRelatorioDeRondas({ ...doDia, ...doCliente, rondas, execucoes, fundos: new Map() })
  // Keeps the body up to the first script, then strips tags and collapses spaces so that only the
  // wording is compared.
  const doPapel = /<body.*?(?=<script)/s.exec(html)![0]
  return doPapel.replace(/<[^>]+>/g, ' ').replace(/\s+/g, ' ')
}

test('a ronda que já se fez sai da lista, e o papel das noites que teve fica igual; a que nunca se fez apaga-se', async () => {
  // The id goes in the path, not in the stored data.
  const { id: _, ...dados } = ronda
  await banco.gravar(`${RAIZ}/rondas/feita`, dados)
  await banco.gravar(`${RAIZ}/rondas/nova`, { ...dados, clienteId: 'c2' })
  await banco.gravar(`${RAIZ}/rondas_execucoes/v1`, volta)
  // The triggers must settle first: excluirRonda later queries rondas_sem_trilha, a collection
  // this test does not write itself.
  await gatilhos.esperar()
  const antes = await papel()
  expect(antes).toContain('No ponto 90% do tempo')

  // Com outro tipo, as noites que teve também saíam do papel.
  await expect(updateItem('rondas', 'feita', { tipo: 'percurso' })).rejects.toThrow('o tipo dela já não muda')
  // The patrol without runs may change type; it ends as a base point again.
  for (const tipo of ['percurso', 'permanencia']) await updateItem('rondas', 'nova', { tipo })

  // Só quem não vê as voltas que ela teve chega a tentá-lo.
  await expect(deleteItem('rondas', 'feita')).rejects.toThrow('ponha-a como inativa')
  for (const id of ['feita', 'nova']) await excluirRonda(id)
  await gatilhos.esperar()
  // Matching an array also checks its length, so this proves that "nova" is gone.
  expect(await banco.buscar(`${RAIZ}/rondas`)).toMatchObject([{ id: 'feita', excluida: true, status: 'Inativo' }])
  expect(await papel()).toBe(antes)

  // Um colega que a tinha aberta não a traz de volta aos telefones.
  await expect(gravarEdicao('rondas', 'feita', { status: 'Inativo' }, { status: 'Ativo' })).rejects.toThrow(
    'Esta ronda foi excluída.',
  )
})
