import { expect, test } from 'vitest'
import { gravarEmLote } from '@/data/gravacao/lote'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { lerAtorAtual } from '@/sessao/atual'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { registrarEventoDoAtivo } from '../../bens/registrarEvento'
import { registrosDoBemNovo } from '../../cadastrar/bem/cadastrarBens'
import { ordemAbertaDoBem } from '../../consertar/ordens'
import type { Ativo, EventoDoAtivo, LugarDoBem, OrdemDeManutencao } from '../../tipos'
import { type AcaoDaFicha, acoesDaFicha } from './acoesDaFicha'
import { type FormularioDaFicha, formularioDaFicha, pedidoDeEvento } from './pedidoDeEvento'
import { registrarNaLinhaDoTempo } from './registrarNaLinhaDoTempo'

const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
const { banco, gatilhos } = servidor
const RAIZ = `orgs/${lerOrgIdAtual()}`
const PORTARIA: LugarDoBem = { tipo: 'posto', id: 'p1', nome: 'Portaria' }
const ANA = { id: 'ana', nome: 'Ana' }
await banco.gravar(`${RAIZ}/funcionarios/ana`, { nome: 'Ana' })
await banco.gravar(`${RAIZ}/postos/p1`, { nome: 'Portaria', clienteId: 'c1' })

async function comoEsta(ativoId: string) {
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
  const pedido = pedidoDeEvento(acao, { ...formularioDaFicha(acao), ...campos }, { pessoa: ANA, posto: null })
  await registrarNaLinhaDoTempo(pedido, {
    ...{ ativo, eventos, autor, config: null, pessoa: null, clienteDoPosto: undefined, marca: { empresa: 'Vigia' } },
    ordemAberta: ordemAbertaDoBem(ordens, ativoId),
    avisar: (frase, tom) => expect(tom, frase).toBeUndefined(),
  })
}

/** Vai à oficina, volta, entrega-se à Ana; o valor errado só se nota, e corrige, depois disso. */
async function consertar(numero: string, cobrou: number, afinal = cobrou) {
  const novo = { numero, dados: { categoria: 'Rádio HT' }, destino: PORTARIA, clienteId: 'c1', autor: null }
  const { id, itens } = registrosDoBemNovo(novo)
  await gravarEmLote(itens)
  await fazer(id, 'manutencao-envio', { terceiro: 'Oficina' })
  await fazer(id, 'manutencao-retorno', { valorCentavos: cobrou })
  const volta = (await comoEsta(id)).eventos.find(({ tipo }) => tipo === 'manutencao-retorno')!
  await fazer(id, 'entrega', { pessoaId: 'ana' })
  if (afinal !== cobrou) {
    const { ativo } = await comoEsta(id)
    await registrarEventoDoAtivo(ativo, { tipo: 'estorno', estornaEventoId: volta.id }, null)
    await fazer(id, 'manutencao-retorno', { valorCentavos: afinal })
  }
  const { ativo, eventos, ordens } = await comoEsta(id)
  expect(acoesDaFicha(ativo, lerAtorAtual()!, eventos)).not.toContain('manutencao-retorno')
  const { estado, posseId, postoBaseId, custoManutencaoCentavos } = ativo
  return {
    ...{ estado, posseId, postoBaseId, custoManutencaoCentavos },
    ordens: ordens.map(({ situacao, cobradoCentavos, concluidaEm }) => ({
      ...{ situacao, cobradoCentavos },
      antesDaEntrega: concluidaEm! < ativo.movidoEm!,
    })),
  }
}

test('o que a assistência cobrou corrige-se também com o bem já noutras mãos, e ela não passa por atrasada', async () => {
  const certo = await consertar('T-1', 800_00)
  expect(certo).toEqual({
    ...{ estado: 'em-uso', posseId: 'ana', postoBaseId: 'p1', custoManutencaoCentavos: 800_00 },
    ordens: [{ situacao: 'concluida', cobradoCentavos: 800_00, antesDaEntrega: true }],
  })
  expect(await consertar('T-2', 80_00, 800_00)).toEqual(certo)
})
