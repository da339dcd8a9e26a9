/*
 * Holds the refuelling form while it is being typed and judges it before anything is saved. A
 * blank form starts from the person and the car; the readers below turn its text into an instant
 * or a km, giving an empty string or null when it cannot be read. The error check runs on those
 * readers, and the saving code uses the same ones, so what passes here is read the same way there.
 */
import { agoraEmMs, hoje, horaDoInstante, paraISO, paraMs } from '@/data/calendario/fuso'
import { lerQuantidade } from '@/data/texto/quantidade'
import { pendenciaDoKm } from '../regras/vistoria'
import type { Abastecimento, Motorista, PessoaDaFrota, Veiculo } from '../tipos'
import { combustivelConhecido } from './abastecimento'

export interface FotoDoPainel {
  dataUrl: string
  origem: 'camera' | 'arquivo'
  hash: string | null
}

/** O abastecimento enquanto se preenche: o que se digita fica como texto até se gravar. */
export interface AbastecimentoDigitado
  extends Pick<Abastecimento, 'veiculoId' | 'combustivel' | 'tanqueCheio' | 'fornecedor' | 'pagamento'> {
  dia: string
  hora: string
  km: string
  litros: string
  valorCentavos: number
  motorista: Motorista
  /** As imagens, como endereços de dados. */
  cupom: string | null
  painel: FotoDoPainel | null
  assinatura: string | null
}

export const abastecimentoEmBranco = (
  motorista: PessoaDaFrota,
  veiculo: Pick<Veiculo, 'id' | 'combustivel'> | undefined,
): AbastecimentoDigitado => ({
  veiculoId: veiculo?.id ?? '',
  combustivel: combustivelConhecido(veiculo?.combustivel),
  dia: hoje(),
  hora: horaDoInstante(agoraEmMs()),
  km: '',
  litros: '',
  valorCentavos: 0,
  tanqueCheio: true,
  fornecedor: '',
  pagamento: 'empresa',
  motorista,
  cupom: null,
  painel: null,
  assinatura: null,
})

/** Vazio quando o dia ou a hora ainda não se leem. */
export const momentoDigitado = ({ dia, hora }: Pick<AbastecimentoDigitado, 'dia' | 'hora'>): string =>
  dia && /^\d\d:\d\d$/.test(hora) ? paraISO(`${dia}T${hora}`) : ''

/**
 * Takes one to seven digits and nothing else: '50010' gives 50010, while '1,5' and '' give null.
 * The error check tells those last two apart, since an empty km is allowed.
 */
export const kmDigitado = (km: string): number | null => (/^\d{1,7}$/.test(km) ? Number(km) : null)

type KmDoVeiculo = Pick<Veiculo, 'kmAtual' | 'kmAtualEm' | 'liberacaoKm'>

/** O que se lança depois de o carro já ter andado tem menos km do que ele tem agora. */
export function pendenciaDoKmAbastecido(km: number, em: string, veiculo: KmDoVeiculo): string {
  const { kmAtual, kmAtualEm, liberacaoKm } = veiculo
  // Both conditions must hold. With 50,000 km read on 10 June, 49,900 dated 9 June passes as an
  // earlier refuelling; 500,100 on that same day is above the reading and still goes to the km
  // rule.
  const deAntes = km <= kmAtual && (paraMs(em) ?? 0) < (paraMs(kmAtualEm) ?? 0)
  return deAntes || liberacaoKm ? '' : pendenciaDoKm(km, { veiculo, agoraIso: em })
}

/** O reembolso é de quem lança, também quando foi outra pessoa que abasteceu. */
export function dicaDoPagamento(
  { pagamento, cupom, motorista }: Pick<AbastecimentoDigitado, 'pagamento' | 'cupom' | 'motorista'>,
  uid: string,
): string | undefined {
  if (pagamento !== 'proprio') return undefined
  if (!cupom) return 'Sem a foto do cupom, o pedido de reembolso não vai para o financeiro.'
  return motorista.uid === uid
    ? undefined
    : `O reembolso é pedido em seu nome. Se quem pagou foi ${motorista.nome}, peça-lhe que lance o abastecimento.`
}

/**
 * Exclusive limit: 1999 passes and 2000 does not.
 */
const MAXIMO_DE_LITROS = 2000

export function errosDoAbastecimento(form: AbastecimentoDigitado, veiculo: KmDoVeiculo | null, agora: number) {
  const em = momentoDigitado(form)
  const km = kmDigitado(form.km)
  const litros = lerQuantidade(form.litros)
  // An electric car may leave the litres blank, but once something is typed it is checked like any
  // other fuel.
  const semLitros = form.combustivel === 'eletrico' && !form.litros
  // A falsy value means the field has no error, so callers must filter the values rather than
  // count the keys. The km is compared with the car only when the car and the moment are both
  // known.
  return {
    veiculoId: !form.veiculoId && 'Escolha o carro.',
    em: em
      ? (paraMs(em) ?? 0) > agora && 'A data e a hora do abastecimento ainda não chegaram.'
      : 'Confira a data e a hora.',
    km:
      form.km !== '' &&
      (km === null
        ? 'Escreva o km do painel em número inteiro (sem vírgula).'
        : veiculo && em && pendenciaDoKmAbastecido(km, em, veiculo)),
    litros:
      !semLitros &&
      !(litros !== null && litros > 0 && litros < MAXIMO_DE_LITROS) &&
      'Escreva os litros como estão no cupom.',
    valorCentavos: !(form.valorCentavos > 0) && 'Escreva quanto se pagou.',
  }
}
