import type { MudancaDeDocumento } from '@nuvem/comum/acesso'
import { naoMudou } from '@nuvem/comum/mudanca'
import { ehDiaIso } from '@/data/calendario/dias'
import { CANCELADA, diasForaDoPrazo } from '@/folha/ferias/periodos'
import { calcularFerias } from '@/folha/ferias/recibo'
import type { Ferias } from '../tipos'

const DO_RECIBO = [
  ...['status', 'funcionarioId', 'aquisitivoDe', 'aquisitivoAte', 'concessivoAte', 'inicio', 'fim'],
  ...['diasGozados', 'diasAbono', 'adiantar13', 'pagoEm', 'valores'],
]

/** As verbas são as destes dias, e o líquido é o que sobra delas: a folha abate o que o recibo diz ter retido. */
function reciboFecha(ferias: Ferias): boolean {
  const { valores, pagoEm } = ferias
  if (!ehDiaIso(pagoEm) || !Array.isArray(valores?.porCompetencia) || !Array.isArray(valores.descontos)) return false
  const { memoria: _, ...verbas } = calcularFerias({ ...valores, ...ferias, diasEmDobro: diasForaDoPrazo(ferias) })
  const { brutoCentavos, inssCentavos, irrfCentavos, liquidoCentavos, porCompetencia, descontos } = valores
  const descontado = descontos.reduce((soma, desconto) => soma + desconto?.valorCentavos, 0)
  return (
    Object.entries(verbas).every(([verba, centavos]) => valores[verba as keyof typeof verbas] === centavos) &&
    porCompetencia.reduce((soma, parte) => soma + parte?.inssCentavos, 0) === inssCentavos &&
    brutoCentavos - inssCentavos - irrfCentavos - descontado === liquidoCentavos
  )
}

/** Pagas ou canceladas, as férias ficam como estão: a aba que ainda as via programadas não paga nem cancela por cima. */
export function respeitaORecibo(mudanca: MudancaDeDocumento): boolean {
  const [antes, depois] = [mudanca.antes, mudanca.depois] as unknown as (Ferias | null)[]
  if (!depois) return false
  if (antes?.status === 'Paga' || antes?.status === CANCELADA) return naoMudou(mudanca, DO_RECIBO)
  return depois.status === 'Paga' ? reciboFecha(depois) : naoMudou(mudanca, ['valores', 'pagoEm'])
}
