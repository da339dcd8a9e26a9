/*
 * Runs one sector's round, from reading the sources to storing the report. lerFontes gathers the
 * findings, the team decides who is charged for each, acertarCobrancas compares that with the live
 * charges, and gravarAcerto writes the difference before the report is built from the same
 * findings. A source that throws is listed in falhas and its rules stay out of lidas, so "nothing
 * found" and "not looked at" remain distinct. rodarNaVez is what keeps two rounds from working on
 * the same sector at once.
 */
import { novoId } from '@nuvem/comum/caminhos'
import type { Lote } from '@nuvem/servidor/banco'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { type Dia, diasEntre } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import {
  DOCUMENTO_DO_GESTOR,
  DOCUMENTO_PRIVADO_DO_GESTOR,
  normalizarConfigDoSetor,
  normalizarConfigPrivada,
} from '../ajustes/configDoGestor'
import { compararGravidade, SITUACOES_VIVAS } from '../cobranca'
import { type ReguaDoGestor, reguasPorId } from '../reguas'
import { type SetorDoGestor, tituloDoSetor } from '../setores'
import type { CobrancaDoGestor, LinhaDoRelatorioDoGestor, RelatorioDoGestor } from '../tipos'
import { type Acerto, acertarCobrancas, type Devida } from './acertarCobrancas'
import type { Achado, Alcance, ItemAchado } from './achados'
import { type EquipeDaRodada, lerEquipe, porRegua } from './equipe'
import { fecharAsDoSetor } from './fecharAsDoSetor'
import { FONTES } from './fontes/porSetor'
import { guardarRelatorio, lerCargo } from './relatorio'

export interface ResultadoDaRodada {
  abertas: number
  fechadas: number
  comIa: boolean
  /**
   * Null when the model wrote the text, otherwise the reason it did not.
   */
  semIaPorque: string | null
  /** Os nomes das fontes que falharam. */
  naoOlhadas: string[]
}

/**
 * Limits the texts and keys copied into a line; quantos still carries the finding's own count, so
 * it can be larger than the list.
 */
const ITENS_NO_RELATORIO = 20
const ESCRITAS_POR_COMMIT = 200

/**
 * Lets every item through, for the view of the whole sector before it is narrowed to one person.
 */
const alcancaTudo: Alcance = (_, lista) => lista

export async function lerAjustes({ banco }: Pick<Meios, 'banco'>, ambiente: string) {
  const [config, privada] = await Promise.all([
    banco.ler<Partial<Record<SetorDoGestor, unknown>>>(`orgs/${ambiente}/config/${DOCUMENTO_DO_GESTOR}`),
    banco.ler(`orgs/${ambiente}/config/${DOCUMENTO_PRIVADO_DO_GESTOR}`),
  ])
  // Normalising happens on each ajusteDe call, and a sector or document that was never saved
  // reaches it as undefined, so callers need no check of their own.
  return {
    ajusteDe: (setor: SetorDoGestor) => normalizarConfigDoSetor(config?.[setor], setor),
    privada: normalizarConfigPrivada(privada),
  }
}

async function lerFontes(meios: Meios, ambiente: string, setor: SetorDoGestor, hoje: Dia) {
  const falhas: RelatorioDoGestor['falhas'] = []
  const lidas = new Set<string>()
  const geral: ItemAchado[] = []
  const foraDaJanela = new Set<string>()
  // One finder for each source that was read. They are kept so the findings can be worked out
  // again for a narrower reach without calling ler a second time.
  const fontes: ((alcanca: Alcance) => ItemAchado[])[] = []
  for (const { nome, reguas, ler } of FONTES[setor])
    try {
      const achar = await ler(meios.banco, ambiente, hoje)
      // Aqui dentro: um registro estragado que derruba a conta também é uma fonte que não se leu.
      for (const item of achar(alcancaTudo)) {
        // Items outside the window are not counted in geral. Only their keys are kept, for the
        // settlement, and one without a key leaves no trace.
        if (!item.foraDaJanela) geral.push(item)
        else if (item.chave) foraDaJanela.add(item.chave)
      }
      // Reached only after the full calculation worked. A source that threw adds neither a finder
      // nor its rule ids, so none of its rules pass as read on its account.
      fontes.push(alcanca => achar(alcanca).filter(item => !item.foraDaJanela))
      for (const { id } of reguas) lidas.add(id)
    } catch (erro) {
      meios.registro.error({ erro: (erro as Error).message, ambiente, fonte: nome }, 'o Gestor não leu uma fonte')
      // The error message goes to the log alone; the report carries this fixed reason.
      falhas.push({ fonte: nome, motivo: 'a leitura falhou' })
    }
  return {
    falhas,
    lidas,
    geral,
    foraDaJanela,
    acharPara: (alcanca: Alcance) => fontes.flatMap(achar => achar(alcanca)),
  }
}

const fraseDosRecusados = ({ rotulo }: ReguaDoGestor, quantos: number): string =>
  quantos === 1
    ? `${rotulo}: 1 pessoa escolhida não pode ver estes dados, e não foi cobrada.`
    : `${rotulo}: ${quantos} pessoas escolhidas não podem ver estes dados, e não foram cobradas.`

interface DaLinha {
  regua: ReguaDoGestor
  achado: Achado
  devidas: readonly Devida[]
  /** As que já havia, desta régua, e continuam. */
  vivas: readonly CobrancaDoGestor[]
  equipe: EquipeDaRodada
  hoje: Dia
}

function linhaDoRelatorio({ regua, achado, devidas, vivas, equipe, hoje }: DaLinha): LinhaDoRelatorioDoGestor {
  // Without a start date on the finding, the earliest of today and the live charges is used, which
  // relies on day strings sorting in calendar order. If today is the 10th and charges date from
  // the 7th and the 9th, desde is the 7th and the line shows 3 days open. A start in the future,
  // or one that cannot be compared, shows 0.
  const desde = achado.desde ?? [hoje, ...vivas.map(cobranca => cobranca.desde)].sort()[0]!
  const itens = achado.itens.slice(0, ITENS_NO_RELATORIO)
  // One person may have dismissed several charges, so the uids go through a Set and the line
  // counts people.
  const dispensaram = vivas.filter(({ situacao }) => situacao === 'dispensada').map(um => um.destinatarioUid)
  return {
    id: regua.id,
    gravidade: achado.gravidade,
    rotulo: regua.rotulo,
    quantos: achado.quantos,
    diasEmAberto: Math.max(0, diasEntre(desde, hoje) ?? 0),
    valorCentavos: achado.valorCentavos,
    itens: itens.map(({ texto }) => texto),
    chaves: itens.map(({ chave = '' }) => chave),
    semDestinatario: !devidas.length,
    responsaveis: devidas.map(({ uid }) => equipe.nomeDe(uid)),
    dispensadas: new Set(dispensaram).size,
    destino: regua.destino,
  }
}

async function gravarAcerto({ banco }: Meios, ambiente: string, { abrir, atualizar, fechar }: Acerto): Promise<void> {
  const caminho = (id: string) => `orgs/${ambiente}/gestor_cobrancas/${id}` as const
  // Kept as functions because the batch each one belongs to does not exist yet.
  const escritas: ((lote: Lote) => unknown)[] = [
    ...abrir.map(nova => (lote: Lote) => lote.criar(caminho(novoId()), nova)),
    ...[...atualizar, ...fechar].map(
      ({ id, campos }) =>
        (lote: Lote) =>
          lote.atualizar(caminho(id), campos),
    ),
  ]
  // 450 writes go out as batches of 200, 200 and 50, one after the other. Each is its own commit,
  // so an error in the second leaves the first in place.
  for (let i = 0; i < escritas.length; i += ESCRITAS_POR_COMMIT) {
    const lote = banco.lote()
    for (const escrever of escritas.slice(i, i + ESCRITAS_POR_COMMIT)) escrever(lote)
    await banco.escrever(lote)
  }
}

/** Olha um setor inteiro: abre, atualiza e fecha as cobranças, e escreve o relatório. */
export async function rodarSetor(
  meios: Meios,
  ambiente: string,
  setor: SetorDoGestor,
  agora = new Date(),
): Promise<ResultadoDaRodada> {
  // Both values come from the same instant: hoje is the calendar day in the time zone, em the UTC
  // timestamp.
  const hoje = diaNoFuso(agora)
  const em = agora.toISOString()
  const { ajusteDe, privada } = await lerAjustes(meios, ambiente)
  const { ligado, regrasDesligadas, cargo, tom } = ajusteDe(setor)
  const desligadas = new Set(regrasDesligadas)
  const { falhas, lidas, geral, foraDaJanela, acharPara } = await lerFontes(meios, ambiente, setor, hoje)
  // Findings of switched-off rules leave here, so they reach neither the charges nor the report;
  // desligadas itself still goes to the settlement, which has live charges of those rules to deal
  // with.
  const itens = geral.filter(({ reguaId }) => !desligadas.has(reguaId))
  const equipe = await lerEquipe(meios, ambiente, acharPara, hoje)
  const vivas = await meios.banco.buscar(`orgs/${ambiente}/gestor_cobrancas`, {
    filtros: [
      ['setor', '==', setor],
      ['situacao', 'in', [...SITUACOES_VIVAS]],
    ],
  })

  const descartes: string[] = []
  const achadas = [...porRegua(itens)].flatMap(([reguaId, achado]) => {
    const regua = reguasPorId.get(reguaId)
    // A finding whose rule is not in the catalogue is dropped: no charge and no line.
    if (!regua) return []
    const { cobrados, recusados } = equipe.aQuemCobrar(regua, privada.responsaveis[reguaId])
    // recusados is a count, so the report says how many chosen people were left out and not who
    // they are.
    if (recusados) descartes.push(fraseDosRecusados(regua, recusados))
    return { regua, achado, devidas: cobrados.map((um): Devida => ({ regua, ...um })) }
  })

  // reguasDoRegistro tells, for each record key, which rules found it in this round. A record
  // found by two rules has both ids in its set.
  const acerto = acertarCobrancas({
    hoje,
    agora: em,
    vivas,
    devidas: achadas.flatMap(({ devidas }) => devidas),
    lidas,
    desligadas,
    foraDaJanela,
    // Three answers: true when the person's own findings include the rule, false when they may see
    // the data but nothing is there, null when the rule is unknown or they may not see it. Null
    // keeps lack of access apart from a matter that is solved.
    achaAlgo(reguaId, uid) {
      const regua = reguasPorId.get(reguaId)
      return regua && equipe.ve(regua, uid) ? !!equipe.achadosDe(uid)?.has(reguaId) : null
    },
    reguasDoRegistro: new Map(
      [...agruparPor(itens, ({ chave = '' }) => chave)].map(([chave, dele]) => [
        chave,
        new Set(dele.map(({ reguaId }) => reguaId)),
      ]),
    ),
  })
  // Written before the report, so charges do not wait for the model; if this throws, no report is
  // stored.
  await gravarAcerto(meios, ambiente, acerto)
  // Desligado enquanto se olhava: estas cobranças já não teriam rodada que as fechasse.
  if (ligado && !(await lerAjustes(meios, ambiente)).ajusteDe(setor).ligado)
    await fecharAsDoSetor(meios.banco, ambiente, setor)

  const fechadas = new Set(acerto.fechar.map(({ id }) => id))
  // vivas was read before the settlement, so the ones it closed are taken out here. Charges just
  // opened are not in this list; they show in the line through devidas.
  const vivasDe = agruparPor(
    vivas.filter(({ id }) => !fechadas.has(id)),
    ({ reguaId }) => reguaId,
  )
  // Most severe first; at equal severity, 12 days open comes before 3. The weekly summary relies
  // on this order when it takes the first lines of each report.
  const linhas = achadas
    .map(achada => linhaDoRelatorio({ ...achada, vivas: vivasDe.get(achada.regua.id) ?? [], equipe, hoje }))
    .sort((a, b) => compararGravidade(a, b) || b.diasEmAberto - a.diasEmAberto)
  // Called even with no lines, so a round that gets this far stores a report either way.
  const { comIa, semIaPorque = null } = await guardarRelatorio(
    meios,
    ambiente,
    { setor, dia: hoje, em, descartes, falhas },
    {
      titulo: tituloDoSetor(setor),
      cargo: await lerCargo(meios, ambiente, setor, cargo),
      tom,
      orientacoes: privada.orientacoes[setor],
      linhas,
    },
  )
  // The counts come from the settlement alone; what fecharAsDoSetor closes is not added.
  return {
    abertas: acerto.abrir.length,
    fechadas: acerto.fechar.length,
    comIa,
    semIaPorque,
    naoOlhadas: falhas.map(({ fonte }) => fonte),
  }
}
