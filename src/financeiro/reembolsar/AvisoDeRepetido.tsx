import { onde } from '@nuvem/cliente/banco'
import { ehDiaIso, somarDias } from '@/data/calendario/dias'
import { limitesDoPeriodo, paraISO, paraMs } from '@/data/calendario/fuso'
import { dataHoraBrAs, diaBr } from '@/data/calendario/textos'
import type { Colecoes } from '@/data/leituras/colecoes'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { quantidadeEmTexto } from '@/data/texto/quantidade'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { pareceRepetido } from './abastecimentoRepetido'
import type { DespesaDeCampo } from './tipos'

type Abastecimento = Colecoes['abastecimentos']
type Gasto = Pick<DespesaDeCampo, 'id' | 'tipo' | 'porUid' | 'data' | 'valorCentavos'>

const DOIS_DIAS_MS = 2 * 86_400_000

const comoSeReembolsa = (situacao: DespesaDeCampo['situacao']): string | null => {
  if (situacao === 'recusada' || situacao === 'cancelada') return null
  return situacao === 'aprovada' ? 'com o reembolso já aprovado' : 'que também espera reembolso'
}

/** Nulo quando o outro não custa nada à empresa: sem pedido, ou com ele recusado ou cancelado, não se paga duas vezes. */
function comoSePaga({ pagamento, despesaCampoId, pedidoDeReembolso }: Abastecimento): string | null {
  if (pagamento !== 'proprio') return 'pago pela empresa'
  const { situacao = 'pendente', reembolso } = pedidoDeReembolso ?? {}
  if (!despesaCampoId || reembolso?.cancelado) return null
  return reembolso?.pago ? 'já reembolsado' : comoSeReembolsa(situacao)
}

/** Da véspera ao dia seguinte: o cupom de ontem lança-se hoje. */
function useDaMesmaPessoa({ id, tipo, porUid, data, valorCentavos }: Gasto) {
  const compara = tipo === 'combustivel' && ehDiaIso(data)
  const [de, ate] = compara ? [somarDias(data, -1), somarDias(data, 1)] : ['', '']
  const instantes = limitesDoPeriodo({ de, ate })
  const { data: abastecimentos, ...dosAbastecimentos } = useCollection(
    compara ? 'abastecimentos' : semColecao,
    onde('participantes', 'array-contains', porUid),
    onde('em', '>=', instantes.de),
    onde('em', '<=', instantes.ate),
  )
  const { data: gastos, ...dosGastos } = useCollection(
    compara ? 'despesas_campo' : semColecao,
    onde('porUid', '==', porUid),
    onde('data', '>=', de),
    onde('data', '<=', ate),
  )
  const lancadosNaFrota = new Set(abastecimentos.map(({ despesaCampoId }) => despesaCampoId))
  return {
    ...juntarLeituras(dosAbastecimentos, dosGastos),
    abastecimentos: abastecimentos.filter(outro => outro.valorCentavos === valorCentavos),
    avulsos: gastos.filter(
      outro =>
        outro.id !== id &&
        outro.tipo === tipo &&
        outro.valorCentavos === valorCentavos &&
        !outro.reembolsoCancelado &&
        !lancadosNaFrota.has(outro.id),
    ),
  }
}

/**
 * O mesmo abastecimento lançado duas vezes, na frota ou só como despesa, pela mesma pessoa ou por um colega: quem aprova
 * vê-o, e decide.
 */
export function AvisoDeRepetido({ gasto }: { gasto: Gasto }) {
  const { data: doGasto, ...lendoEste } = useCollection(
    gasto.tipo === 'combustivel' ? 'abastecimentos' : semColecao,
    onde('despesaCampoId', '==', gasto.id),
  )
  const [este] = doGasto
  const ms = paraMs(este?.em) ?? 0
  const { data: doCarro, ...lendoOCarro } = useCollection(
    este ? 'abastecimentos' : semColecao,
    onde('veiculoId', '==', este?.veiculoId ?? ''),
    onde('em', '>=', paraISO(ms - DOIS_DIAS_MS)),
    onde('em', '<=', paraISO(ms + DOIS_DIAS_MS)),
  )
  const { abastecimentos, avulsos, ...lendoAPessoa } = useDaMesmaPessoa(gasto)
  const { carregando, erro } = juntarLeituras(lendoEste, lendoOCarro, lendoAPessoa)
  // Calado, diria que não há outro igual.
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'procurar outro combustível igual a este')} />
  if (carregando) return null
  // A despesa avulsa não diz o carro: só a pessoa, o dia e o valor a ligam a um abastecimento.
  const outros = este ? doCarro.filter(outro => outro.id !== este.id && pareceRepetido(este, outro)) : abastecimentos
  const repetidos = [
    ...outros.map(outro => ({
      id: outro.id,
      partes: [dataHoraBrAs(outro.em), outro.litros && `${quantidadeEmTexto(outro.litros)} L`],
      valor: outro.valorCentavos,
      por: outro.criadoPorNome,
      pago: comoSePaga(outro),
    })),
    ...avulsos.map(outro => ({
      id: outro.id,
      partes: [diaBr(outro.data), 'despesa de campo'],
      valor: outro.valorCentavos,
      por: outro.porNome,
      pago: comoSeReembolsa(outro.situacao),
    })),
  ].filter(({ pago }) => pago)
  if (!repetidos.length) return null
  return (
    <Aviso papel="alert">
      Parece repetido: há outro combustível muito perto deste. Confira os cupons antes de aprovar.
      <ul className="mt-1 list-disc pl-4">
        {repetidos.map(({ id, partes, valor, por, pago }) => (
          <li key={id}>
            {[...partes, formatarCentavos(valor ?? 0)].filter(Boolean).join(' · ')}, lançado por {por}, {pago}
          </li>
        ))}
      </ul>
    </Aviso>
  )
}
