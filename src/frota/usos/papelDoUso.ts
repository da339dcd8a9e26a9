/*
 * Builds the printed report of one use of a car, from the summary that ResumoDoUso already holds.
 * The checkout, the fuelings and the return are flattened into events and sorted into one
 * timeline, while the visit routes get their own table with a distance check. Signers are gathered
 * from both inspections, with their drawings looked up in a map by inspection id. Optional parts
 * yield an empty string, so joining the body leaves no empty section behind.
 */
import { paraMs } from '@/data/calendario/fuso'
import { dataHoraBr } from '@/data/calendario/textos'
import {
  type AssinanteDoPapel,
  assinaturasDoPapel,
  destaquesDoPapel,
  dinheiroDoPapel,
  secaoDoPapel,
} from '@/data/papel/blocos'
import type { Papel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { comApoio, letraMiuda, tabelaDeRegistros } from '@/data/papel/tabelaDeRegistros'
import { formatarKm, numeroBr } from '../regras/valores'
import { rotuloDaFinalidade, rotuloDoTipoDeVistoria } from '../regras/vistoria'
import type { AssinaturasDaFrota, Vistoria } from '../tipos'
import { estadoNoPapel } from './blocosDaVistoria'
import { blocoDoUsoNoPapel, tabelaDaComparacao } from './blocosDoUso'
import { conferirKmDoUso, type LinhaDaRotaNoUso } from './kmDasRotas'
import { comoSaiu, type ResumoDoUso, ROTULOS_DO_USO } from './resumo'
import { confirmacaoEmTexto, kmEmTexto } from './textos'

/**
 * Common shape that lets inspections and fuelings share one table. The texts are plain, and the
 * timeline's cells escape them when they print.
 */
interface Acontecimento {
  /**
   * Kept as text because it is used twice: parsed to milliseconds for sorting and formatted for
   * display.
   */
  em: string
  oQue: string
  quem: string
}

/**
 * An inspection gives no event when it is null, one when it was just registered, and two once it
 * has an approval time. The second carries the approver and the time of approval, so it may land
 * well after the first in the timeline.
 */
function daVistoria(vistoria: Vistoria | null): Acontecimento[] {
  if (!vistoria) return []
  const { tipo, em, km, motoristaNome, aprovadaEm, aprovadorNome } = vistoria
  // Filtering before the join avoids a dangling separator when the km text is empty.
  const feita = {
    em,
    oQue: [rotuloDoTipoDeVistoria[tipo], kmEmTexto(km)].filter(Boolean).join(' · '),
    quem: motoristaNome,
  }
  return aprovadaEm
    ? [feita, { em: aprovadaEm, oQue: confirmacaoEmTexto(vistoria).texto, quem: aprovadorNome ?? '' }]
    : [feita]
}

/**
 * Sorting goes by instant, not by the text of the date. A date that cannot be parsed counts as 0
 * and rises to the top. The sort is stable, so at equal times the order of this list holds:
 * checkout, fuelings, return. Litres or a value that are null or zero drop out of the fueling's
 * text.
 */
const linhaDoTempoDoUso = ({ uso, abastecimentos }: ResumoDoUso): Acontecimento[] =>
  [
    ...daVistoria(uso.retirada),
    ...abastecimentos.map(({ em, litros, valorCentavos, motoristaNome }) => ({
      em,
      oQue: ['Abastecimento', litros && `${numeroBr(litros)} L`, valorCentavos && dinheiroDoPapel(valorCentavos)]
        .filter(Boolean)
        .join(' · '),
      quem: motoristaNome,
    })),
    ...daVistoria(uso.devolucao),
  ].sort((a, b) => (paraMs(a.em) ?? 0) - (paraMs(b.em) ?? 0))

/**
 * The key is the inspection id, not the use id, since checkout and return are signed separately.
 */
export type AssinaturasPorVistoria = ReadonlyMap<string, Pick<AssinaturasDaFrota, 'motorista' | 'aprovador'>>

/** Quem fez a vistoria e quem a confirmou, cada um com a sua assinatura. */
export function assinantesDaVistoria(
  vistoria: Vistoria | null,
  assinaturas: AssinaturasPorVistoria,
): AssinanteDoPapel[] {
  if (!vistoria) return []
  const { id, tipo, motoristaNome, em, assinadaPeloMotorista, assinadaPeloAprovador, aprovadorNome, aprovadaEm } =
    vistoria
  const rotulo = rotuloDoTipoDeVistoria[tipo]
  // An inspection may be marked as signed while the map has no drawing for it. The signer still
  // appears, with an undefined rubric.
  const desenhos = assinaturas.get(id)
  // Each entry is false when that person did not sign, and the filter removes it. An inspection
  // therefore yields zero, one or two signers, with the driver before the approver.
  return [
    assinadaPeloMotorista && {
      nome: motoristaNome,
      cargo: `${rotulo}: quem registrou`,
      rubricaDataUrl: desenhos?.motorista,
      detalhes: [dataHoraBr(em)],
      rotuloVazio: motoristaNome,
      dicaVazio: `${rotulo}: quem registrou`,
    },
    assinadaPeloAprovador && {
      nome: aprovadorNome,
      cargo: `${rotulo}: quem confirmou`,
      rubricaDataUrl: desenhos?.aprovador,
      detalhes: [dataHoraBr(aprovadaEm)],
      rotuloVazio: aprovadorNome,
      dicaVazio: `${rotulo}: quem confirmou`,
    },
  ].filter(assinante => assinante !== false)
}

interface PedidoDoUso {
  resumo: ResumoDoUso
  marca: MarcaDoPapel
  assinaturas: AssinaturasPorVistoria
  /** As rotas de visita feitas com o carro neste uso. */
  rotas: readonly LinhaDaRotaNoUso[]
  /** Quem imprime só lê os abastecimentos que lançou ou fez. */
  soOsSeusAbastecimentos: boolean
  emitidoEm: string
}

/**
 * Takes the panel distance of the whole use, which is null while it is unknown. The check then
 * answers with a notice that it has to wait for the return.
 */
function rotasNoPapel(rotas: PedidoDoUso['rotas'], kmPainel: number | null): string {
  if (!rotas.length) return ''
  // For 100 km on the panel the routes may sum up to 100 × 1.2 + 5 = 125 km, so 130 by GPS brings
  // a notice. With 60 by GPS, 40 km are left over, above both 15 and 30% of the panel, and that is
  // noted too. With 80, the 20 left over stay under the 30%.
  const { aviso } = conferirKmDoUso(kmPainel, rotas)
  // The text for an empty list can stay blank, because the return above has already dealt with
  // having no routes.
  const tabela = tabelaDeRegistros<LinhaDaRotaNoUso>(
    [
      { cabecalho: 'Rota', celula: ({ rotaNome, supervisorNome }) => comApoio(rotaNome, supervisorNome) },
      { cabecalho: 'Começou', celula: ({ iniciadaEm }) => dataHoraBr(iniciadaEm) },
      { cabecalho: 'Terminou', celula: ({ finalizadaEm }) => dataHoraBr(finalizadaEm) },
      { cabecalho: 'Postos', alinhamento: 'centro', celula: rota => `${rota.postosCompletos}/${rota.postos}` },
      { cabecalho: 'Pelo GPS', alinhamento: 'direita', celula: ({ kmGps }) => formatarKm(kmGps) },
    ],
    rotas,
    '',
  )
  return secaoDoPapel('Rotas de visita feitas neste uso', tabela + letraMiuda(aviso))
}

export function papelDoUso(pedido: PedidoDoUso): Papel {
  const { resumo, marca, assinaturas, rotas, soOsSeusAbastecimentos, emitidoEm } = pedido
  const { uso, codigo, motorista, avisos } = resumo
  const { retirada, devolucao } = uso
  // Relies on a use having at least one of the two inspections. After a return, the state section
  // draws the return against the car as it left; before it, the checkout against the inspection it
  // was itself compared with.
  const ultima = devolucao ?? retirada!
  return {
    relatorio: 'frota-uso',
    titulo: 'Uso do veículo',
    identificacao: [uso.placa, codigo].filter(Boolean).join(' · '),
    tituloJanela: `uso-${uso.placa || 'veiculo'}-${codigo}`,
    densidade: 'compacta',
    marca,
    emitidoEm,
    corpo: [
      destaquesDoPapel([
        { rotulo: 'Veículo', valor: uso.placa || '—', apoio: uso.modelo },
        { rotulo: 'Motorista', valor: motorista, apoio: retirada && rotuloDaFinalidade(retirada.finalidade) },
        { rotulo: 'Situação', valor: ROTULOS_DO_USO[uso.estado] },
      ]),
      secaoDoPapel('O uso', blocoDoUsoNoPapel(resumo)),
      soOsSeusAbastecimentos
        ? letraMiuda('Abastecimentos: só os que você lançou ou fez — os dos outros, quem cuida da frota vê.')
        : '',
      avisos.length
        ? secaoDoPapel('Para conferir', `<ul>${avisos.map(aviso => `<li>${escaparHtml(aviso)}</li>`).join('')}</ul>`)
        : '',
      secaoDoPapel('Como saiu e como voltou', tabelaDaComparacao(retirada, devolucao)),
      secaoDoPapel(
        devolucao ? 'Estado do veículo na volta' : 'Estado do veículo na saída',
        estadoNoPapel(ultima, devolucao ? retirada && comoSaiu(retirada) : ultima.comparadaCom),
      ),
      secaoDoPapel(
        'Linha do tempo',
        tabelaDeRegistros(
          [
            { cabecalho: 'Quando', largura: '24%', celula: ({ em }) => dataHoraBr(em) },
            { cabecalho: 'O quê', celula: ({ oQue }) => escaparHtml(oQue) },
            { cabecalho: 'Quem', celula: ({ quem }) => escaparHtml(quem || '—') },
          ],
          linhaDoTempoDoUso(resumo),
          'Nada registrado.',
        ),
      ),
      rotasNoPapel(rotas, uso.kmRodado),
      assinaturasDoPapel([
        ...assinantesDaVistoria(retirada, assinaturas),
        ...assinantesDaVistoria(devolucao, assinaturas),
      ]),
    ].join(''),
  }
}
