/*
 * Times two workloads and reports each as a ratio with a ceiling. The first builds a month of
 * invented executions in memory and runs the routine and the report over 500 checklists and over
 * 50. The second fills a server's database with two histories, 730 days and 30 days long, and runs
 * the same three queries on both. One execution builder and one fixed day feed both, so the amount
 * of data does not depend on when the measurement runs.
 */
import { comparar, type Medida, type Medir } from '@ferramentas/medidas/medida'
import { diasDoMes, somarDias } from '@/data/calendario/dias'
import { abrirServidor } from '@/servidor'
import { indicadoresDasAcoes, lerAcao } from './acoes'
import { type ExecucaoChecklist, lerExecucao, type ModeloChecklist } from './checklistMotor'
import { MODELOS_PRONTOS } from './modelos/modelosProntos'
import { fotosDoPeriodo, papelDoPeriodo } from './relatorio/relatorioDoPeriodo'
import { rotinaDosChecklists } from './rotinaDosChecklists'

const MES = '2026-09'
const HOJE = '2026-09-30'
const AGORA = `${HOJE}T21:00:00Z`
const POR_MODELO = 30
const [PRONTO] = MODELOS_PRONTOS

/**
 * Only the item at index 2 fails and carries a photo; the list is built once and shared by all the
 * executions.
 */
const RESPOSTAS = PRONTO!.itens.map((item, i) => ({
  itemId: item.id,
  nome: item.nome,
  secao: item.secao,
  tipo: item.tipo,
  resultado: i === 2 ? 'nao-conforme' : 'conforme',
  fotos: i === 2 ? ['orgs/a/checklists/x/foto.jpg'] : [],
  peso: item.peso,
}))

const execucao = (checklistId: string, data: string, id: string): ExecucaoChecklist =>
  ({
    id,
    checklistId,
    checklistNome: PRONTO!.nome,
    funcionarioNome: 'Ana',
    postoNome: `Posto ${checklistId}`,
    data,
    em: `${data}T11:00:00Z`,
    respostas: RESPOSTAS,
  }) as unknown as ExecucaoChecklist

/** Um mês destes modelos, cada um feito todo dia. */
function mesDe(quantos: number) {
  const modelos = Array.from({ length: quantos }, (_, i): ModeloChecklist => ({ id: `m${i}`, nome: `M${i}` }))
  const dias = diasDoMes(MES)
  // September has 30 days, so 500 models give 15,000 executions and 50 give 1,500.
  const execucoes = modelos.flatMap(({ id }) => dias.map(dia => execucao(id, dia, `${id}-${dia}`)))
  const acoes = execucoes.map(({ id, data }) => lerAcao({ execId: id, data, prazo: data }))
  return { modelos, execucoes, acoes, dias }
}

function contar({ modelos, execucoes, acoes, dias }: ReturnType<typeof mesDe>): void {
  // The conversion sits inside the timed call, so its cost counts too.
  const lidas = execucoes.map(feita => lerExecucao(feita))
  rotinaDosChecklists(modelos, execucoes, dias, AGORA)
  papelDoPeriodo({
    periodo: { de: `${MES}-01`, ate: HOJE },
    execucoes: lidas,
    correcoes: indicadoresDasAcoes(acoes, HOJE),
    fotos: Object.fromEntries(fotosDoPeriodo(lidas).map(caminho => [caminho, null])),
    marca: { empresa: 'A' },
  })
}

async function dezVezesMaisModelos(): Promise<Medida> {
  const muitos = mesDe(500)
  const poucos = mesDe(50)
  const valor = await comparar(
    5,
    () => contar(muitos),
    () => contar(poucos),
  )
  // Work that grows in proportion to the data lands near 10, so 12 leaves some slack; quadratic
  // growth would land near 100.
  return { nome: 'a rotina e o relatório de um mês de 500 checklists ÷ de 50', valor, limite: 12 }
}

/** O que "Checklists" pede ao abrir, e ao passar a "Feitos". */
async function aTelaDepoisDeDoisAnos(): Promise<Medida> {
  const { banco, fechar } = await abrirServidor({ porta: 0, memoria: true, registro: 'calado' })
  const semear = async (ambiente: string, dias: number) => {
    for (let atras = 0; atras < dias; atras++) {
      const doDia = banco.lote()
      const dia = somarDias(HOJE, -atras)
      for (let i = 0; i < POR_MODELO; i++) {
        const id = `m${i}-${dia}`
        const { id: _, ...dados } = execucao(`m${i}`, dia, id)
        doDia.criar(`orgs/${ambiente}/checklists_execucoes/${id}`, dados)
        // Both environments end up with the same 90 open corrections, 3 days times 30 models; only
        // the number of resolved ones differs.
        const status = atras < 3 ? 'aberta' : 'resolvida'
        doDia.criar(`orgs/${ambiente}/checklists_acoes/${id}`, { execId: id, data: dia, status, responsavelUid: 'u' })
      }
      await banco.semGatilhos().escrever(doDia)
    }
  }
  await semear('antiga', 730)
  await semear('nova', 30)
  // Each query matches the same number of records in both environments: 30 executions for today,
  // 210 for the seven days from the 24th to the 30th, 90 open corrections. What the ratio shows is
  // the cost of the older records.
  const abrir = (ambiente: string) =>
    Promise.all([
      banco.buscar(`orgs/${ambiente}/checklists_execucoes`, { filtros: [['data', '==', HOJE]] }),
      banco.buscar(`orgs/${ambiente}/checklists_execucoes`, { filtros: [['data', '>=', somarDias(HOJE, -6)]] }),
      banco.buscar(`orgs/${ambiente}/checklists_acoes`, {
        filtros: [
          ['responsavelUid', '==', 'u'],
          ['status', '==', 'aberta'],
        ],
      }),
    ])
  const valor = await comparar(
    41,
    () => abrir('antiga'),
    () => abrir('nova'),
  )
  await fechar()
  return { nome: 'abrir "Checklists" com dois anos de registros ÷ com um mês', valor, limite: 1.5 }
}

/**
 * One after the other, so that the two measurements do not compete for the processor.
 */
export const medir: Medir = async () => [await dezVezesMaisModelos(), await aTelaDepoisDeDoisAnos()]
