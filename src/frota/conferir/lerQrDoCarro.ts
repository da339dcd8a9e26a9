import { soLetrasEDigitos } from '../regras/valores'
import type { Veiculo } from '../tipos'

const MAXIMO_DO_QR = 600
const ILEGIVEL = 'Não consegui ler este QR. Aponte de novo, mais perto e com luz.'

export type CarroDoQr<V> = { veiculo: V; motivo?: undefined } | { veiculo?: undefined; motivo: string }

/** O carro da etiqueta, ou o que dizer a quem apontou para outra coisa. Também serve a placa escrita à mão. */
export function lerQrDoCarro<V extends Pick<Veiculo, 'id' | 'placa' | 'situacao'>>(
  texto: string,
  veiculos: readonly V[],
): CarroDoQr<V> {
  let valor = texto.trim().slice(0, MAXIMO_DO_QR)
  if (!valor) return { motivo: 'O QR veio vazio. Aponte de novo, mais perto e com luz.' }
  if (/^https?:/i.test(valor)) {
    if (!URL.canParse(valor)) return { motivo: ILEGIVEL }
    valor = new URL(valor).searchParams.get('carro') ?? ''
    if (!valor)
      return {
        motivo:
          'Este QR não é o de um carro da frota (não traz o carro). Procure a etiqueta "Retirar / devolver" colada no carro.',
      }
  }
  const placa = soLetrasEDigitos(valor)
  const veiculo =
    veiculos.find(({ id }) => id === valor) ??
    // Sem letra nem dígito, o texto se pareceria com o do primeiro carro sem placa.
    (placa ? veiculos.find(carro => soLetrasEDigitos(carro.placa) === placa) : undefined)
  if (!veiculo)
    return {
      motivo:
        'Este carro não está no cadastro da frota desta empresa. Se o QR é de outro carro ou de outra empresa, ele não abre nada aqui.',
    }
  return veiculo.situacao === 'inativo'
    ? { motivo: `O carro ${veiculo.placa} está fora de uso no cadastro da frota.` }
    : { veiculo }
}

interface CarrosDoTelefone<V> {
  carros: readonly { veiculo: V }[]
  abrindo: boolean
  semCopia: boolean
  erro: Error | null
}

/** Nulo enquanto não se sabe que carros há: dos que não vieram, não se diz que não estão no cadastro. */
export const carroDoEndereco = <V extends Pick<Veiculo, 'id' | 'placa' | 'situacao'>>(
  pedido: string,
  { carros, abrindo, semCopia, erro }: CarrosDoTelefone<V>,
): CarroDoQr<V> | null =>
  !pedido || abrindo || semCopia || erro
    ? null
    : lerQrDoCarro(
        pedido,
        carros.map(({ veiculo }) => veiculo),
      )
