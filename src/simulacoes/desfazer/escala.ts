import { gravarDias } from '@/afastamentos/ausencias/gravarLancamento'
import { diasDoLancamento, LANCAMENTO_EM_BRANCO } from '@/afastamentos/ausencias/lancamento'
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { apagarEmLote } from '@/data/gravacao/lote'
import {
  decidirFalta,
  desfazerFalta,
  type FaltaPedida,
  gravarFolga,
  lancarFalta,
} from '@/escalas/agenda/dia/gravarNoDia'
import { devolverTurnos, tirarTurnos, turnosATirar } from '@/escalas/agenda/dia/tirarDoDia'
import { idDoTurno } from '@/escalas/agenda/turno'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import type { Lotacao, Posto, Remanejo, TrocaDeEscala, Turno } from '@/escalas/tipos'
import { encerrarRemanejo, gravarRemanejo } from '@/escalas/trocar/gravarRemanejo'
import { desfazerTroca } from '@/escalas/trocar/gravarTroca'
import { validarRemanejo } from '@/escalas/trocar/remanejo'
import { expedientesDosPostos } from '@/escalas/valendo/expedientes'
import { correcoesDoDia } from '@/ponto/corrigir/correcaoDoDia'
import { gravarAjusteDoDia, removerAjusteDoDia } from '@/ponto/corrigir/gravarAjusteDoDia'
import { gravarCorrecoes } from '@/ponto/corrigir/gravarCorrecoes'
import { desfazerLoteDePonto, gravarBatidasImportadas } from '@/ponto/lotes/gravarLote'
import type { Ponto } from '@/ponto/tipos'
import { cobrir, daPessoa, trocarPlantao } from '../escalaEPonto'
import { AMANHA, type Atos, type Gemeo, HOJE, MES, MOTIVO, type Mundo, ONTEM } from './gemeos'

/* Os dias de cada um: quem falta, quem folga, quem vai no lugar de quem, e o que o relógio marcou. */

const [FIM_DE_SEMANA, OUTRO] = [
  [`${MES}-14`, `${MES}-15`],
  [`${MES}-21`, `${MES}-22`],
] as const
const SEM_APROVACAO: FaltaPedida = { motivo: 'falta', observacao: '', precisaDeAprovacao: false }
const NA_AGENDA = {
  funcao: 'Porteiro',
  horario: '08:00–17:00',
  horaEntrada: '08:00',
  jornada: '5x2',
  vinculo: 'clt',
  afastadaPor: null,
  impedidaPor: null,
  estado: 'publicado',
  presenca: null,
} as const
type Horas = [entrada: string, saidaAlmoco: string, retornoAlmoco: string, saida: string]

export function atosDaEscala(mundo: Mundo): Atos {
  const { ler, lerUm, marta } = mundo
  const naCelula = ({ ana, portaria: postoId }: Gemeo, data: Dia) =>
    [
      { postoId, data },
      { funcionarioId: ana, nome: ana, ...NA_AGENDA },
    ] as const

  async function faltar(gemeo: Gemeo, dia: Dia, falta: FaltaPedida) {
    const naAgenda = naCelula(gemeo, dia)
    const { estado } = await lerUm<Turno>('turnos', idDoTurno(gemeo.portaria, dia, gemeo.ana))
    if (estado === 'recusado') throw new Error('Já não se espera nesse dia.')
    await lancarFalta(...naAgenda, falta)
    return () => desfazerFalta(...naAgenda)
  }

  async function levarAtestado({ marca, ana: funcionarioId, portaria: postoId }: Gemeo, de: Dia, ate: Dia) {
    const form = { ...LANCAMENTO_EM_BRANCO, motivo: 'atestado', de, ate }
    const dias = diasDoLancamento(form, {
      funcionarioId,
      postoId,
      grupoId: `${marca}-${de}`,
      registradoPor: marta.nome,
    })
    await gravarDias(dias)
    return () =>
      apagarEmLote(
        'ocorrencias',
        dias.map(({ id }) => id),
        MOTIVO,
      )
  }

  async function lancarNaFrequencia(id: string, dia: Dia, situacao: 'falta' | 'presente') {
    await gravarAjusteDoDia(id, dia, situacao, '', marta)
    return () => removerAjusteDoDia(id, dia)
  }

  async function digitar(id: string, dia: Dia, [entrada, saidaAlmoco, retornoAlmoco, saida]: Horas) {
    const batidas = await daPessoa<Ponto>(mundo, 'pontos', id)
    const [lotacao] = await daPessoa<Lotacao>(mundo, 'escalas', id)
    const correcoes = correcoesDoDia(batidas, dia, { entrada, saidaAlmoco, retornoAlmoco, saida }, lotacao!)
    if (typeof correcoes === 'string') throw new Error(correcoes)
    await gravarCorrecoes({ id, nome: id }, correcoes, marta.nome, { dia, batidas })
  }

  async function cobrirAPortaria({ bia, portaria: postoId }: Gemeo, dias: readonly Dia[]) {
    const lugar = { postoId, dias, entrada: '08:00', saida: '17:00' }
    if (!(await cobrir(mundo, bia, lugar, { motivo: 'vaga' }))) throw new Error('A tela não a deixa lá ir.')
  }
  async function tirarDaPortaria({ bia, portaria: postoId }: Gemeo, data: Dia) {
    const { ids } = await turnosATirar({ postoId, data }, bia, hoje())
    return tirarTurnos(ids, bia, data)
  }

  return {
    'atestado de dois dias': { fazer: gemeo => levarAtestado(gemeo, AMANHA, `${MES}-12`) },
    'atestado de um dia em que veio': { fazer: gemeo => levarAtestado(gemeo, `${MES}-06`, `${MES}-06`) },
    'falta, na agenda': { fazer: gemeo => faltar(gemeo, HOJE, SEM_APROVACAO) },
    'falta de amanhã, por doença': { fazer: gemeo => faltar(gemeo, AMANHA, { ...SEM_APROVACAO, motivo: 'atestado' }) },
    'falta que se aprovou': {
      async fazer(gemeo) {
        const desfazer = await faltar(gemeo, HOJE, { ...SEM_APROVACAO, precisaDeAprovacao: true })
        const faltas = await daPessoa<Ausencia>(mundo, 'ocorrencias', gemeo.ana)
        await decidirFalta(
          faltas.find(({ data }) => data === HOJE),
          naCelula(gemeo, HOJE)[1],
          true,
        )
        return desfazer
      },
    },
    'falta, na Frequência': { fazer: ({ ana }) => lancarNaFrequencia(ana, ONTEM, 'falta') },
    'presente, na Frequência': { fazer: ({ ana }) => lancarNaFrequencia(ana, HOJE, 'presente') },
    'folga num dia de trabalho': {
      async fazer({ ana }) {
        const [lotacao] = await daPessoa<Lotacao>(mundo, 'escalas', ana)
        const folgar = (dar: boolean) => gravarFolga(lotacao!.id, ana, `${MES}-13`, dar)
        await folgar(true)
        return () => folgar(false)
      },
    },
    'cobrir outro posto no fim de semana': {
      async fazer(gemeo) {
        await cobrirAPortaria(gemeo, OUTRO)
        return () => tirarDaPortaria(gemeo, OUTRO[0])
      },
    },
    'tirar de uma cobertura': {
      antes: gemeo => cobrirAPortaria(gemeo, FIM_DE_SEMANA),
      async fazer(gemeo) {
        const tirados = await tirarDaPortaria(gemeo, FIM_DE_SEMANA[0])
        return () => devolverTurnos(tirados)
      },
    },
    'trocar um plantão': {
      async fazer({ rui, eva }) {
        if (!(await trocarPlantao(mundo, [rui, eva], [`${MES}-12`, `${MES}-13`])))
          throw new Error('A tela não os deixa trocar.')
        return async () => {
          const trocas = await mundo.lerOnde<TrocaDeEscala>('escalas_trocas', 'aFuncionarioId', rui)
          await desfazerTroca(trocas.find(({ estado }) => estado === 'aprovada')!, MOTIVO)
        }
      },
    },
    'emprestar a outro posto por dois dias': {
      async fazer({ ana, portaria, garagem }) {
        const [escala] = await daPessoa<Lotacao>(mundo, 'escalas', ana)
        const turnosDaPessoa = () => daPessoa<Turno>(mundo, 'turnos', ana)
        const pedido = {
          escala: escala!,
          paraPostoId: garagem,
          paraPostoNome: garagem,
          destinoAtivo: true,
          deISO: AMANHA,
          ateISO: `${MES}-12`,
          horario: '08:00–17:00',
          funcao: 'Porteiro',
          hojeISO: hoje(),
          motivo: 'cobertura',
          motivoTexto: '',
          ehFreelancer: false,
          foraDoQuadro: false,
          outros: [],
          turnosDaPessoa: await turnosDaPessoa(),
          ausentes: new Set<Dia>(),
          expedientes: expedientesDosPostos({ postos: await ler<Posto>('postos'), config: null }),
        }
        const id = await gravarRemanejo(pedido, validarRemanejo(pedido), portaria)
        return async () => {
          const remanejo = await lerUm<Remanejo>('escalas_remanejos', id)
          await encerrarRemanejo(remanejo, AMANHA, MOTIVO, hoje(), await turnosDaPessoa())
        }
      },
    },
    'digitar o dia de hoje': {
      async fazer({ ana }) {
        await digitar(ana, HOJE, ['08:00', '12:00', '13:00', '17:00'])
        return () => digitar(ana, HOJE, ['', '', '', ''])
      },
    },
    'corrigir a saída de ontem': {
      async fazer({ ana }) {
        await digitar(ana, ONTEM, ['08:00', '12:00', '13:00', '19:00'])
        return () => digitar(ana, ONTEM, ['08:00', '12:00', '13:00', '17:00'])
      },
    },
    'importar batidas de uma planilha': {
      async fazer({ ana: funcionarioId }) {
        const { loteId } = await gravarBatidasImportadas({
          inicio: HOJE,
          fim: HOJE,
          motivo: 'Relógio parado',
          filtro: '',
          previstos: 1,
          pessoas: [{ funcionarioId, nome: funcionarioId, dias: 1, batidas: 1 }],
          arquivo: { nome: 'Ponto.xlsx', tamanho: 1, sha256: 'a'.repeat(64), origem: 'planilha' },
          batidas: [{ funcionarioId, tipo: 'Entrada', data: new Date(`${HOJE}T08:00:00-03:00`).toISOString() }],
        })
        return () => desfazerLoteDePonto(loteId, MOTIVO)
      },
    },
  }
}
