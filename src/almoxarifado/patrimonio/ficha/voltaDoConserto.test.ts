/*
 * Plays a repair from end to end against the test server: a bem goes to the workshop, comes back,
 * is handed to Ana, and only then has the charged amount undone and written again. fazer takes
 * each step through the actions on offer, pedidoDeEvento and registrarNaLinhaDoTempo, while
 * comoEsta reads back what the server holds. consertar chains the steps and returns a summary, so
 * the test can set the corrected bens beside one charged correctly from the start.
 */
import { expect, test } from 'vitest'
import { agoraEmISO } from '@/data/calendario/fuso'
import { gravarEmLote } from '@/data/gravacao/lote'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { lerAtorAtual } from '@/sessao/atual'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { montarEventoDoAtivo } from '../../bens/montarEvento'
import { registrarEventoDoAtivo } from '../../bens/registrarEvento'
import { registrosDoBemNovo } from '../../cadastrar/bem/cadastrarBens'
import { ordemAbertaDoBem } from '../../consertar/ordens'
import type { Ativo, EventoDoAtivo, OrdemDeManutencao } from '../../tipos'
import { type AcaoDaFicha, acoesDaFicha } from './acoesDaFicha'
import { type FormularioDaFicha, formularioDaFicha, pedidoDeEvento } from './pedidoDeEvento'
import { registrarNaLinhaDoTempo } from './registrarNaLinhaDoTempo'

const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
const { banco, gatilhos } = servidor
/**
 * Sign-in has to come first, since this path takes the org id of the current session.
 */
const RAIZ = `orgs/${lerOrgIdAtual()}`
const PORTARIA = { tipo: 'posto', id: 'p1', nome: 'Portaria' } as const
const ANA = { id: 'ana', nome: 'Ana' }
await banco.gravar(`${RAIZ}/funcionarios/ana`, { nome: 'Ana' })
await banco.gravar(`${RAIZ}/postos/p1`, { nome: 'Portaria', clienteId: 'c1' })

async function comoEsta(ativoId: string) {
  // Triggers run after the write, so reading before they settle could show a bem that doesn't yet
  // reflect its last event.
  await gatilhos.esperar()
  const doBem = { filtros: [['ativoId', '==', ativoId] as ['ativoId', '==', string]] }
  const [ativo, eventos, ordens] = await Promise.all([
    banco.ler<Ativo>(`${RAIZ}/ativos/${ativoId}`),
    banco.buscar<EventoDoAtivo>(`${RAIZ}/ativos_eventos`, doBem),
    banco.buscar<OrdemDeManutencao>(`${RAIZ}/patrimonio_os`, doBem),
  ])
  return { ativo: ativo!, eventos, ordens }
}

/** Como na ficha do bem: só o que ela oferece. */
async function fazer(ativoId: string, acao: AcaoDaFicha, campos: Partial<FormularioDaFicha> = {}) {
  const { ativo, eventos, ordens } = await comoEsta(ativoId)
  const autor = lerAtorAtual()!
  expect(acoesDaFicha(ativo, autor, eventos)).toContain(acao)
  const pedido = pedidoDeEvento(acao, { ...formularioDaFicha(acao), ...campos }, { pessoa: ANA, posto: PORTARIA })
  // With clienteDoPosto undefined the event takes the bem's own clienteId; null would record no
  // client.
  await registrarNaLinhaDoTempo(pedido, {
    ...{ ativo, eventos, autor, config: null, pessoa: null, clienteDoPosto: undefined, marca: { empresa: 'Vigia' } },
    ordemAberta: ordemAbertaDoBem(ordens, ativoId, eventos),
    // The success notice carries no tom and passes; one marked as error fails the test with its
    // frase as the message.
    avisar: (frase, tom) => expect(tom, frase).toBeUndefined(),
  })
}

interface Correcao {
  haDias?: number
  /** O servidor ainda não contou o estorno quando a volta se escreve de novo: faltou o sinal, ou foi depressa. */
  semEsperar?: boolean
}

/** Vai à oficina, volta, entrega-se à Ana; o valor errado só se nota, e corrige, depois disso. */
async function consertar(numero: string, cobrou: number, afinal = cobrou, { haDias = 0, semEsperar }: Correcao = {}) {
  const novo = { numero, dados: { categoria: 'Rádio HT' }, destino: PORTARIA, clienteId: 'c1', autor: null }
  const { id, itens } = registrosDoBemNovo(novo)
  await gravarEmLote(itens)
  await fazer(id, 'manutencao-envio', { terceiro: 'Oficina' })
  await fazer(id, 'manutencao-retorno', { valorCentavos: cobrou, destinoTipo: 'posto' })
  await fazer(id, 'entrega', { pessoaId: 'ana' })
  if (afinal !== cobrou) {
    const { ativo, eventos } = await comoEsta(id)
    // Just the events move back: 40 days takes 3,456,000,000 ms off each quando, keeping their
    // order and spacing, and 0 leaves the instants as they were.
    for (const { id: eventoId, quando } of eventos)
      await banco.atualizar(`${RAIZ}/ativos_eventos/${eventoId}`, {
        quando: new Date(Date.parse(quando) - haDias * 86_400_000).toISOString(),
      })
    const volta = eventos.find(({ tipo }) => tipo === 'manutencao-retorno')!
    const estorno = { tipo: 'estorno', estornaEventoId: volta.id } as const
    // With triggers off, the estorno is already among the events while the bem still carries the
    // old cost.
    if (semEsperar)
      await banco
        .semGatilhos()
        .gravar(`${RAIZ}/ativos_eventos/estorno-${numero}`, montarEventoDoAtivo(ativo, estorno, null, agoraEmISO()))
    else await registrarEventoDoAtivo(ativo, estorno, null)
    // Once the bem is out of manutencao, the place in the form is ignored: destino and quando come
    // from the undone return, and Ana keeps the bem.
    await fazer(id, 'manutencao-retorno', { valorCentavos: afinal })
  }
  const { ativo, eventos, ordens } = await comoEsta(id)
  expect(acoesDaFicha(ativo, lerAtorAtual()!, eventos)).not.toContain('manutencao-retorno')
  const { estado, posseId, postoBaseId, custoManutencaoCentavos } = ativo
  // No id or date goes out, so runs on different bens can be equal.
  return {
    ...{ estado, posseId, postoBaseId, custoManutencaoCentavos },
    ordens: ordens.map(({ situacao, cobradoCentavos, concluidaEm }) => ({
      ...{ situacao, cobradoCentavos },
      antesDaEntrega: concluidaEm! < eventos.find(({ tipo }) => tipo === 'entrega')!.quando,
    })),
  }
}

test('o que a assistência cobrou corrige-se também com o bem já noutras mãos, e ela não passa por atrasada', async () => {
  const certo = await consertar('T-1', 800_00)
  expect(certo).toEqual({
    ...{ estado: 'em-uso', posseId: 'ana', postoBaseId: 'p1', custoManutencaoCentavos: 800_00 },
    ordens: [{ situacao: 'concluida', cobradoCentavos: 800_00, antesDaEntrega: true }],
  })
  // The undone 80,00 must not add up: the cost is 800_00, not 880_00, and there is still a single
  // order.
  expect(await consertar('T-2', 80_00, 800_00)).toEqual(certo)
  expect(await consertar('T-3', 80_00, 800_00, { semEsperar: true })).toEqual(certo)
  // De há mais de um mês já não se aceita a hora, mas o bem fica com quem o recebeu.
  const tarde = [{ ...certo.ordens[0], antesDaEntrega: false }]
  // The delivery now lies 40 days back and the order closes after it, so antesDaEntrega turns
  // false.
  expect(await consertar('T-4', 80_00, 800_00, { haDias: 40 })).toEqual({ ...certo, ordens: tarde })
})
