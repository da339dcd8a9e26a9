import { type Filtro, iguais } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import { abertoNoDia } from '@/cadastro/organizacao/situacaoDoPosto'
import type { ModeloChecklist } from '@/campo/checklists/checklistMotor'
import { type Dia, diasDoMes, mesAnterior, mesesEntre, type Periodo, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { type ComPassado, naData } from '@/data/passado/passado'
import type { FeriadosDoAmbiente } from '@/escalas/agenda/feriadosDosPostos'
import type { Posto } from '@/escalas/tipos'
import { expedientesDosPostos, inicioDoServico } from '@/escalas/valendo/expedientes'
import type { Contrato } from '@/faturamento/tipos'
import { instanteDaHora, programaEm, rodaNoDiaDaSemana } from '../../baseamento/janelas'
import type { Ronda } from '../../tipos'

/** O que se faz num lugar, e a que se diz em que dias não se espera lá ninguém. */
export const FEITOS_NUM_LUGAR = ['rondas', 'checklists'] as const

export type FeitoNumLugar = (Ronda | ModeloChecklist) & ComPassado
type DoContrato = Pick<Contrato, 'id' | 'clienteId' | 'vigenciaInicio'>

interface OQueFecha {
  postos: ReadonlyMap<string, Posto>
  contratos: readonly DoContrato[]
  config: FeriadosDoAmbiente
}

const MESES_ATRAS = 13
const DIAS_A_FRENTE = 60

/** Meses inteiros: de um dia para o outro quase nunca há o que gravar, e os telefones não leem tudo outra vez. */
const diasJulgados = (agora: Dia): readonly Dia[] =>
  mesesEntre(mesAnterior(agora.slice(0, 7), MESES_ATRAS), somarDias(agora, DIAS_A_FRENTE)).flatMap(diasDoMes)

const UM_DOMINGO = '2023-01-01'

/** Um feriado não para a ronda que também se faz ao domingo: ela vigia um lugar fechado. */
const vigiaFechado = (feito: FeitoNumLugar, dia: Dia): boolean =>
  'checkpoints' in feito && rodaNoDiaDaSemana(programaEm(feito, instanteDaHora(dia, '12:00')).diasSemana, UM_DOMINGO)

function primeirosContratos(contratos: readonly DoContrato[]): Map<string, Dia> {
  const porCliente = agruparPor(contratos, ({ clienteId }) => clienteId)
  const inicios = (dele: readonly DoContrato[]) => dele.map(({ vigenciaInicio = '' }) => vigenciaInicio).sort()
  return new Map([...porCliente].map(([clienteId, dele]) => [clienteId, inicios(dele)[0]!]))
}

function julgarLugares({ postos, contratos, config }: OQueFecha): (feito: FeitoNumLugar) => Periodo[] {
  const dias = diasJulgados(hoje())
  const periodo = { de: dias[0]!, ate: dias.at(-1)! }
  const expedientes = expedientesDosPostos({ postos: [...postos.values()], config })
  const inicioNoPosto = new Map([...postos.values()].map(posto => [posto.id, inicioDoServico(posto, contratos)]))
  const inicioDoCliente = primeirosContratos(contratos)

  const parado = (feito: FeitoNumLugar, dia: Dia): boolean => {
    const { postoId, clienteId } = naData<FeitoNumLugar>(feito, dia)
    const posto = postos.get(postoId ?? '')
    if (!posto) return !postoId && dia < (inicioDoCliente.get(clienteId ?? '') ?? '')
    // Do posto que já nasceu inativo não se sabe desde quando o está: nunca se esperou lá ninguém.
    if (!abertoNoDia(posto, dia) || dia < (inicioNoPosto.get(posto.id) ?? '')) return true
    return expedientes.diferentes(posto.id, periodo).get(dia)?.porque === 'feriado' && !vigiaFechado(feito, dia)
  }
  return feito => {
    const trechos: Periodo[] = []
    for (const dia of dias.filter(um => parado(feito, um))) {
      const ultimo = trechos.at(-1)
      if (ultimo && somarDias(ultimo.ate, 1) === dia) ultimo.ate = dia
      else trechos.push({ de: dia, ate: dia })
    }
    return trechos
  }
}

const oPosto = (posto: Posto): Posto => posto
const oContrato = ({ id, clienteId, vigenciaInicio }: Contrato): DoContrato => ({ id, clienteId, vigenciaInicio })

/** Diz a cada ronda e a cada checklist em que dias não se espera ninguém no lugar dele. */
export async function marcarSemServico(
  banco: Banco,
  ambiente: string,
  quais: { colecoes?: readonly string[]; filtros?: Filtro[] } = {},
): Promise<void> {
  const { colecoes = FEITOS_NUM_LUGAR, filtros = [] } = quais
  const raiz = `orgs/${ambiente}`
  const lidos = await Promise.all(
    colecoes.map(async colecao =>
      (await banco.buscar<FeitoNumLugar>(`${raiz}/${colecao}`, { filtros })).map(feito => ({ colecao, feito })),
    ),
  )
  const feitos = lidos.flat()
  if (!feitos.length) return
  const [postos, contratos, config] = await Promise.all([
    banco.naMemoria(`${raiz}/postos`, oPosto),
    banco.naMemoria(`${raiz}/contratos`, oContrato),
    banco.ler<NonNullable<FeriadosDoAmbiente>>(`${raiz}/config/dp`),
  ])
  const semServico = julgarLugares({ postos, contratos: [...contratos.values()], config })
  const mudou = (feito: FeitoNumLugar) => !iguais(semServico(feito), feito.semServico ?? [])
  for (const { colecao, feito } of feitos.filter(({ feito }) => mudou(feito)))
    await banco.transacao(async t => {
      const caminho = `${raiz}/${colecao}/${feito.id}`
      const agora = await t.ler<FeitoNumLugar>(caminho)
      if (agora && mudou(agora)) t.atualizar(caminho, { semServico: semServico(agora) })
    })
}
