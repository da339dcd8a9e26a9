/*
 * Asks the server function, as RH with restricted and then unrestricted access, whether ana's
 * vacation receipt depends on records the asker cannot see. Each row sets her posts and, in some,
 * an entry made at the former company. The same data must give the expected answer under limits
 * and always false without them.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'

const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * Triggers stay on here, which is why the test waits for them before asking.
 */
const gravar = (caminho: string, dados: object) => banco.gravar(`${RAIZ}/${caminho}`, dados)
const oQueConta = noServidor<typeof import('./oQueContaNasFerias.funcao')>('oQueContaNasFerias')

const ferias = { inicio: '2026-11-09', aquisitivoDe: '2025-09-01', aquisitivoAte: '2026-08-31' }
const MEU = { clienteId: 'meu', noPostoDesde: '2025-01-10' }
const ALHEIO = { clienteId: 'alheio', noPostoDesde: '2025-01-10' }
const ate = (encerradaEm: string) => ({ status: 'Inativo', alteracaoDaEscala: { encerradaEm } })
/**
 * February 2026 falls inside the acquisition year and before the transfer, so these hours enter
 * the average although `irma` is out of the asker's reach.
 */
const horas = { natureza: 'horaExtraMes', quantidadeMinutos: 720, competencia: '2026-02' }
/**
 * Recurring since February, but the vacation starts in November, when ana already belongs to `e1`;
 * it must not count.
 */
const gratificacao = { natureza: 'gratificacao', valorCentavos: 300_00, recorrente: true, competencia: '2026-02' }

/* Quem pergunta cuida da empresa "e1" e do cliente "meu"; a pessoa veio da empresa "irma" em abril de 2026. */
test.each<[string, boolean, lotacoes: object[], naIrma?: object]>([
  ['está no posto de outro cliente', true, [ALHEIO]],
  ['está em dois, um deles de outro cliente', true, [MEU, ALHEIO]],
  ['esteve num deles durante o aquisitivo', true, [{ ...ALHEIO, ...ate('2025-12-01') }, MEU]],
  [
    'o deixou antes do aquisitivo',
    false,
    [
      { ...ALHEIO, ...ate('2025-06-01') },
      { ...MEU, noPostoDesde: '2025-06-01' },
    ],
  ],
  ['teve horas extras lançadas na empresa de antes', true, [MEU], horas],
  ['as teve antes do aquisitivo', false, [MEU], { ...horas, competencia: '2025-08' }],
  ['lá tinha uma gratificação, que acabou com a transferência', false, [MEU], gratificacao],
])('férias de quem %s: o recibo conta o que não se vê? %s', async (_, conta, lotacoes, naIrma) => {
  for (const id of ['meu', 'alheio']) await gravar(`postos/${id}`, { nome: id, clienteId: id, status: 'Ativo' })
  const transferencia = { empresaId: 'irma', ate: '2026-03', ultimoDia: '2026-03-31' }
  await gravar('funcionarios/ana', { nome: 'Ana', empresaId: 'e1', empresasAnteriores: [transferencia] })
  // Allocations take the client's name as id, so one left from the previous row would survive if
  // this row did not use that client.
  for (const antiga of await banco.buscar(`${RAIZ}/escalas`)) await banco.apagar(`${RAIZ}/escalas/${antiga.id}`)
  for (const { clienteId, ...lotacao } of lotacoes as (typeof MEU)[])
    await gravar(`escalas/${clienteId}`, { funcionarioId: 'ana', postoId: clienteId, status: 'Ativo', ...lotacao })
  await gravar('lancamentos_previa/l', { funcionarioId: 'ana', empresaId: 'irma', situacao: 'ativo', ...naIrma })
  await servidor.gatilhos.esperar()
  const permissoes = { empresasPermitidas: ['e1'], clientesPermitidos: ['meu'] }
  const perguntar = async (limites: object) => {
    // The limits are stored before signing in, so the question is asked under them.
    await banco.atualizar(`${RAIZ}/usuarios/${servidor.uids.RH}`, { permissoes: limites })
    await entrarNoTeste(servidor, 'RH')
    return (await oQueConta({ pessoas: ['ana'], ferias })).ana!.foraDoAlcance
  }
  // The two questions change the same user's permissions, so they run one after the other, not in
  // parallel.
  expect([await perguntar(permissoes), await perguntar({})]).toEqual([conta, false])
})
