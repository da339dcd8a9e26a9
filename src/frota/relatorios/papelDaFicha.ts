/*
 * Lays out one vehicle's sheet as a printable paper and supplies the sentences that describe its
 * defects and damage. The sheet arrives calculated; the code here chooses words, order and what to
 * print when something is unknown. Highlights come first, then the uses, fills and maintenance of
 * the period, and last what is open now. The sentence helpers return plain text and leave escaping
 * to whoever puts them into HTML, while table cells escape record text themselves.
 */
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import { destaquesDoPapel, dinheiroDoPapel, secaoDoPapel } from '@/data/papel/blocos'
import type { Papel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { type ColunaDeRegistros, tabelaDeRegistros } from '@/data/papel/tabelaDeRegistros'
import { emLista } from '@/data/texto/basico'
import { PARTES_DO_VEICULO, TIPOS_DE_AVARIA, type TipoDeAvaria } from '../regras/partesDoVeiculo'
import { comMilhares } from '../regras/valores'
import type { Abastecimento, EstadoDoUso, ManutencaoFrota, UsoDoVeiculo, Veiculo } from '../tipos'
import type { FichaDoVeiculo } from './fichaDoVeiculo'
import { type ParaQueSeUsou, textoDaFinalidade } from './finalidades'
import { emKm, emLitros, emReaisPorKm } from './textos'

const direita = { alinhamento: 'direita' } as const
const TRACO = '—'

/**
 * Typed as a full Record, so a new state in EstadoDoUso stops the build until it gets a label
 * here.
 */
const ESTADOS: Readonly<Record<EstadoDoUso, string>> = {
  'em-uso': 'em uso',
  'aguardando-baixa': 'aguardando baixa',
  'baixa-dada': 'baixa dada',
  'baixa-recusada': 'baixa recusada',
  'sem-devolucao': 'sem devolução',
}

/**
 * Takes just the status, and indexing the literal with it makes the compiler demand a label for
 * each possible value.
 */
const situacaoDaManutencao = ({ status }: Pick<ManutencaoFrota, 'status'>): string =>
  ({ aviso: 'defeito avisado', aberta: 'aberta', concluida: 'concluída', cancelada: 'cancelada' })[status]

/**
 * Status is tested before cost, so an unfinished job shows a dash even if it already carries an
 * amount. Once finished, null becomes "sem custo lançado" while 0 is printed as money, because
 * only the former leaves the total incomplete.
 */
export const custoDaManutencao = ({ status, custoCentavos }: ManutencaoFrota): string => {
  if (status !== 'concluida') return TRACO
  return custoCentavos === null ? 'sem custo lançado' : dinheiroDoPapel(custoCentavos)
}

/** "Porta dianteira esquerda: amassado e arranhão". */
const frasesDasAvarias = ({ avariasAbertas }: Pick<FichaDoVeiculo, 'avariasAbertas'>): string[] =>
  avariasAbertas.map(({ parte, registro }) => {
    // Each entry must be a key of TIPOS_DE_AVARIA; the cast only satisfies the compiler and checks
    // nothing at run time.
    const tipos = registro.avarias.map(avaria => TIPOS_DE_AVARIA[avaria as TipoDeAvaria].toLowerCase())
    // With no damage types listed, the filter drops the empty half and leaves the part's name
    // without a dangling colon.
    return [PARTES_DO_VEICULO[parte].nome, emLista(tipos)].filter(Boolean).join(': ')
  })

/**
 * Keeps three answers apart: no inspection looked at the parts, one did and found damage, or one
 * did and found none. The first must not be merged with the last, since an unchecked car is not an
 * undamaged one. It names the end of the period, while the second names the day of the inspection
 * it relies on.
 */
export function avariasEmTexto(ficha: FichaDoVeiculo): string {
  const { avariasDaVistoria, ate } = ficha
  if (!avariasDaVistoria) return `Nenhuma vistoria conferiu as partes do carro até ${diaBr(ate)}.`
  const avarias = frasesDasAvarias(ficha)
  return avarias.length
    ? `Avarias na última vistoria (${diaBr(avariasDaVistoria.em)}): ${avarias.join('; ')}`
    : 'Sem avaria na última vistoria.'
}

/**
 * Meant for items still open: any status other than 'aberta' is worded as a reported defect, a
 * finished one included, so callers select first.
 */
export const defeitoEmTexto = ({ status, categoriaNome, descricao }: ManutencaoFrota): string =>
  `${status === 'aberta' ? 'Em manutenção' : 'Defeito avisado'}: ${[categoriaNome, descricao].filter(Boolean).join(' — ')}`

/**
 * A function rather than a constant because the purpose column needs the lookup of this particular
 * sheet.
 */
const colunasDosUsos = (finalidades: ReadonlyMap<string, ParaQueSeUsou>): ColunaDeRegistros<UsoDoVeiculo>[] => [
  { cabecalho: 'Saiu', celula: ({ retirada }) => (retirada ? dataHoraBr(retirada.em) : TRACO) },
  { cabecalho: 'Voltou', celula: ({ devolucao }) => (devolucao ? dataHoraBr(devolucao.em) : TRACO) },
  {
    cabecalho: 'Quem',
    // A return with no withdrawal still names somebody, as the name then comes from the return.
    // The || also covers a blank name, which ?? would let through.
    celula: ({ retirada, devolucao }) => escaparHtml((retirada ?? devolucao)?.motoristaNome || 'Sem nome'),
  },
  {
    cabecalho: 'Para quê',
    // The map is keyed by the id of the use. A use missing from it and a purpose that yields no
    // text both end as a dash.
    celula: ({ id }) => {
      const dita = finalidades.get(id)
      return escaparHtml((dita && textoDaFinalidade(dita)) || TRACO)
    },
  },
  { cabecalho: 'Km', ...direita, celula: ({ kmRodado }) => (kmRodado === null ? TRACO : comMilhares(kmRodado)) },
  { cabecalho: 'Situação', celula: ({ estado }) => ESTADOS[estado] },
]

/**
 * A fill may lack km, litres or amount independently, so each cell tests its own null instead of
 * rejecting the row.
 */
const COLUNAS_DOS_ABASTECIMENTOS: readonly ColunaDeRegistros<Abastecimento>[] = [
  { cabecalho: 'Quando', celula: ({ em }) => dataHoraBr(em) },
  { cabecalho: 'Quem abasteceu', celula: ({ motoristaNome }) => escaparHtml(motoristaNome || TRACO) },
  { cabecalho: 'Km', ...direita, celula: ({ km }) => (km === null ? TRACO : comMilhares(km)) },
  { cabecalho: 'Litros', ...direita, celula: ({ litros }) => (litros === null ? TRACO : emLitros(litros)) },
  {
    cabecalho: 'Valor',
    ...direita,
    celula: ({ valorCentavos }) => (valorCentavos === null ? TRACO : dinheiroDoPapel(valorCentavos)),
  },
  { cabecalho: 'Posto', celula: ({ fornecedor }) => escaparHtml(fornecedor || TRACO) },
]

const COLUNAS_DAS_MANUTENCOES: readonly ColunaDeRegistros<ManutencaoFrota>[] = [
  { cabecalho: 'Aberta em', celula: ({ abertaEm }) => diaBr(abertaEm) || TRACO },
  {
    cabecalho: 'O quê',
    // The service wins over the description when both exist, so the cell does not say the same job
    // twice.
    celula: ({ categoriaNome, servico, descricao }) =>
      escaparHtml([categoriaNome, servico || descricao].filter(Boolean).join(' — ')),
  },
  { cabecalho: 'Situação', celula: situacaoDaManutencao },
  { cabecalho: 'Concluída em', celula: ({ concluidaEm }) => diaBr(concluidaEm) || TRACO },
  { cabecalho: 'Custo', ...direita, celula: custoDaManutencao },
]

/**
 * Puts defects first and always ends with the damage sentence, so the section has at least two
 * paragraphs. Each line is escaped here, once, because the helpers return plain text.
 */
function abertoAgora(ficha: FichaDoVeiculo): string {
  const { defeitosAbertos } = ficha
  const defeitos = defeitosAbertos.length
    ? defeitosAbertos.map(defeitoEmTexto)
    : ['Nenhum defeito ou manutenção aberta.']
  return [...defeitos, avariasEmTexto(ficha)].map(linha => `<p>${escaparHtml(linha)}</p>`).join('')
}

/**
 * The vehicle is narrowed to the fields the paper prints. The km it carries is the current
 * reading, shown beside the km of the period and not derived from it.
 */
interface PedidoDaFicha {
  ficha: FichaDoVeiculo
  veiculo: Pick<Veiculo, 'placa' | 'marca' | 'modelo' | 'cor' | 'ano' | 'kmAtual'>
  finalidades: ReadonlyMap<string, ParaQueSeUsou>
  marca: MarcaDoPapel
  emitidoEm: string
}

/**
 * Depends on porKm being absent when there is no distance to divide by; the highlight then shows a
 * dash and says why. When present, the total is broken into its parts, such as R$ 1,40/km from R$
 * 1,20 of fuel and R$ 0,20 of maintenance. Finished jobs without a cost are counted under the
 * maintenance highlight, since they make that total a partial one. The drivers' section is left
 * out when nobody used the car, while the other tables stay and say they are empty.
 */
export function papelDaFichaDoVeiculo({ ficha, veiculo, finalidades, marca, emitidoEm }: PedidoDaFicha): Papel {
  const { custo, kmRodado, motoristas } = ficha
  const { porKm, manutencaoSemCusto } = custo
  return {
    relatorio: 'frota-ficha-veiculo',
    titulo: 'Ficha do veículo',
    identificacao: `${veiculo.placa} · ${diaBr(ficha.de)} a ${diaBr(ficha.ate)}`,
    tituloJanela: `Ficha do veículo ${veiculo.placa}`,
    densidade: 'compacta',
    marca,
    emitidoEm,
    corpo: [
      destaquesDoPapel([
        {
          rotulo: 'Veículo',
          valor: veiculo.placa,
          apoio: [veiculo.marca, veiculo.modelo, veiculo.cor, veiculo.ano].filter(Boolean).join(' · '),
        },
        {
          rotulo: 'Km no período',
          valor: kmRodado === null ? TRACO : comMilhares(kmRodado),
          apoio: `km atual ${comMilhares(veiculo.kmAtual)}`,
        },
        { rotulo: 'Combustível', valor: dinheiroDoPapel(custo.combustivelCentavos), apoio: emLitros(ficha.litros) },
        {
          rotulo: 'Manutenção',
          valor: dinheiroDoPapel(custo.manutencaoCentavos),
          apoio: manutencaoSemCusto > 0 ? `${manutencaoSemCusto} sem custo lançado` : '',
        },
        {
          rotulo: 'Custo por km',
          valor: porKm ? emReaisPorKm(porKm.totalCentavos) : TRACO,
          apoio: porKm
            ? `combustível ${dinheiroDoPapel(porKm.combustivelCentavos)} · manutenção ${dinheiroDoPapel(porKm.manutencaoCentavos)}`
            : 'sem km no período',
        },
      ]),
      motoristas.length
        ? secaoDoPapel(
            'Quem usou',
            tabelaDeRegistros(
              [
                { cabecalho: 'Pessoa', celula: ({ nome }) => escaparHtml(nome) },
                { cabecalho: 'Usos', ...direita, celula: ({ usos }) => `${usos}` },
                { cabecalho: 'Km', ...direita, celula: ({ km }) => (km === null ? TRACO : emKm(km)) },
              ],
              motoristas,
              '',
            ),
          )
        : '',
      secaoDoPapel(
        'Usos do período',
        tabelaDeRegistros(colunasDosUsos(finalidades), ficha.usos, 'Nenhum uso no período.'),
      ),
      secaoDoPapel(
        'Abastecimentos do período',
        tabelaDeRegistros(COLUNAS_DOS_ABASTECIMENTOS, ficha.abastecimentos, 'Nenhum abastecimento no período.'),
      ),
      secaoDoPapel(
        'Manutenções',
        tabelaDeRegistros(COLUNAS_DAS_MANUTENCOES, ficha.manutencoes, 'Nenhuma manutenção no período.'),
      ),
      secaoDoPapel('Aberto agora', abertoAgora(ficha)),
    ].join(''),
    rodape:
      'Custo por km = combustível + manutenção concluída no período, dividido pelo km rodado no período. Manutenção sem custo lançado não entra na soma.',
  }
}
