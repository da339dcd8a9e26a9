/*
 * Checks that the open absences of a month and the espelho grow in step with the company, by
 * running the same work for 5,000 and for 500 people. empresaCom prepares one company and returns
 * closures over its data, so the grouping of punches stays out of the figures; medir compares
 * those closures and returns a name, a value and a limit for each measure. The measure of one new
 * punch changes the list that the large company's closures read, so the measures after it see a
 * few more punches.
 */
import { DIA_DAS_MEDIDAS, empresaGrande } from '@ferramentas/medidas/empresaGrande'
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import { coletarRestos, memoriaDe } from '@ferramentas/medidas/memoria'
import type { Funcionario } from '@/cadastro/tipos'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import { agruparPor } from '@/data/empresa/agruparPor'
import { leitorDasBatidas, POR_MES } from '@/escalas/batidas/batidasReunidas'
import { criarMemoriaPorPessoa } from '@/escalas/batidas/memoriaPorPessoa'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { type LinhaDoEspelho, montadorDoEspelho } from '../espelho/linhasDoEspelho'
import type { BatidasReunidas, Ponto } from '../tipos'
import { apurarFaltasDoMes, type PedidoDasFaltas } from './apurarFaltasDoMes'
import { faltasEmAberto } from './faltas'

const MES = DIA_DAS_MEDIDAS.slice(0, 7)
const PERIODO = { de: `${MES}-01`, ate: DIA_DAS_MEDIDAS }

/** As batidas do mês como o servidor as reúne. */
const reunir = (pontos: readonly Ponto[]): BatidasReunidas[] =>
  [...agruparPor(pontos, ponto => POR_MES.em({ ...ponto })!.id)]
    .filter(([id]) => id.endsWith(MES))
    .map(([id, dela]) => ({
      id,
      funcionarioId: dela[0]!.funcionarioId,
      competencia: MES,
      batidas: dela.map(({ id, data, tipo, metodo }) => ({ id, data, tipo, metodo })),
    }))

async function empresaCom(pessoas: number) {
  const acervo = await empresaGrande(pessoas)
  const reunidas = reunir(acervo('pontos'))
  const outros = {
    ocorrencias: porPessoa(acervo<never>('ocorrencias')),
    ajustes: porPessoa(acervo<never>('frequencia_ajustes')),
    ferias: porPessoa(acervo<never>('ferias')),
  }
  // The punches are left out because abrirAsFaltas reads them on each run. The clock stands at
  // 23:00 at -03:00, which is already 02:00 of the next day in UTC: a day taken from UTC would be
  // the wrong one.
  const pedido: Omit<PedidoDasFaltas, 'pontos'> = {
    competencia: MES,
    agora: new Date(`${DIA_DAS_MEDIDAS}T23:00:00-03:00`),
    funcionarios: acervo<Funcionario>('funcionarios'),
    escalas: porPessoa(acervo<Lotacao>('escalas')),
    calendarios: calendariosDosPostos(acervo<Posto>('postos'), null),
    ...outros,
  }
  function abrirAsFaltas() {
    const pontos = leitorDasBatidas(PERIODO)(reunidas)
    const { pessoas } = apurarFaltasDoMes({ ...pedido, pontos })
    return { pontos, pessoas, faltas: faltasEmAberto(pessoas, DIA_DAS_MEDIDAS) }
  }
  /** A tela do espelho ao abrir; o que devolve é a mesma tela a cada batida que chega. */
  function abrirOEspelho() {
    const { linhaLembrada } = montadorDoEspelho({
      mes: MES,
      agora: pedido.agora!,
      calendarios: pedido.calendarios!,
      escalas: acervo<Lotacao>('escalas'),
      postos: acervo<Posto>('postos'),
      clientes: acervo<never>('clientes'),
      empresas: acervo<never>('empresas'),
      contratos: acervo<never>('contratos'),
    })
    // Reader, memory and list of people are made once per opening and shared by the later calls of
    // apurar. Made inside it, they would start empty and no row could be reused.
    const abrir = leitorDasBatidas(PERIODO)
    const memoria = criarMemoriaPorPessoa<LinhaDoEspelho>()
    const pessoas = acervo<Funcionario>('funcionarios')
    function apurar() {
      const registros = { ...outros, pontos: abrir(reunidas) }
      return pessoas.map(pessoa => linhaLembrada(pessoa, registros, memoria))
    }
    // This first pass fills the memory and belongs to the cost of opening; what is returned
    // repeats the pass with the memory already full.
    apurar()
    return apurar
  }
  return { reunidas, pedido, abrirAsFaltas, abrirOEspelho }
}

export const medir: Medir = async () => {
  const grande = await empresaCom(5_000)
  const pequena = await empresaCom(500)
  const { reunidas, pedido } = grande
  const abrir = leitorDasBatidas(PERIODO)
  const lembrado: typeof pedido = { ...pedido, memoria: criarMemoriaPorPessoa() }
  function comUmaBatidaNova() {
    const dela = reunidas[0]!
    // The list grows by one on each call, so its length gives an id not used before. Only this
    // person's record is replaced; the others stay the same objects.
    const nova = { ...dela.batidas[0]!, id: `nova-${dela.batidas.length}` }
    reunidas[0] = { ...dela, batidas: [...dela.batidas, nova] }
    return apurarFaltasDoMes({ ...lembrado, pontos: abrir(reunidas) })
  }
  // Ten times the people should cost about ten times as much, and 12 leaves some slack; work that
  // compared everyone with everyone would come near 100.
  return [
    {
      nome: 'as faltas em aberto de um mês: 5.000 pessoas ÷ 500',
      valor: await comparar(5, grande.abrirAsFaltas, pequena.abrirAsFaltas),
      limite: 12,
    },
    {
      nome: 'a memória delas: 5.000 pessoas ÷ 500',
      valor: memoriaDe(grande.abrirAsFaltas) / memoriaDe(pequena.abrirAsFaltas),
      limite: 12,
    },
    {
      nome: 'uma batida nova entre 5.000 pessoas, em % de apurar todas',
      valor: 100 * (await comparar(9, comUmaBatidaNova, grande.abrirAsFaltas, coletarRestos)),
      limite: 1,
    },
    {
      nome: 'o espelho de um mês: 5.000 pessoas ÷ 500',
      valor: await comparar(5, grande.abrirOEspelho, pequena.abrirOEspelho),
      limite: 12,
    },
    {
      nome: 'a memória dele: 5.000 pessoas ÷ 500',
      valor: memoriaDe(grande.abrirOEspelho) / memoriaDe(pequena.abrirOEspelho),
      limite: 12,
    },
    {
      nome: 'o espelho refeito entre 5.000 pessoas que não mudaram, em % de o abrir',
      valor: 100 * (await comparar(3, grande.abrirOEspelho(), grande.abrirOEspelho)),
      limite: 2,
    },
  ]
}
