import { onde } from '@nuvem/cliente/banco'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { emLista } from '@/data/texto/basico'

interface Bem {
  posseTipo?: unknown
  estado?: unknown
}

/** Dos bens achados pela `posseId`: um posto pode ter o mesmo id, e o baixado já não se cobra. */
export const ehBemDaPessoa = ({ posseTipo, estado }: Bem): boolean => posseTipo === 'pessoa' && estado !== 'baixado'

interface Material {
  itemNome: string
  tamanho: string | null
  comEle: number
  natureza: string
}

/** O que se gasta não se cobra de volta. */
export const ficaComAlguem = ({ comEle, natureza }: Pick<Material, 'comEle' | 'natureza'>): boolean =>
  comEle > 0 && natureza !== 'consumo'

/** Em `almox_posses`. */
export const idDaPosseDaPessoa = (funcionarioId: string): string => `pessoa_${funcionarioId}`

/** "Botina 41" ou "Camisa M (2)". */
export const materialPorDevolver = (posses: readonly Material[]): string[] =>
  posses
    .filter(ficaComAlguem)
    .map(({ itemNome, tamanho, comEle }) =>
      [itemNome || 'Material', tamanho, comEle !== 1 && `(${comEle})`].filter(Boolean).join(' '),
    )

interface Carro {
  placa: string
  situacao?: string
  ultimaVistoria?: { tipo: string; motoristaUid: string; funcionarioId?: string } | null
}

/**
 * As placas dos carros que a pessoa levou e não devolveu. A vistoria diz com que conta; a ficha, só a do telefone do posto, cuja
 * conta é de todos. O que se vendeu, ou saiu de uso, já não se devolve.
 */
export const carrosPorDevolver = (
  carros: readonly Carro[],
  contas: readonly { id: string }[],
  fichaId: string,
): string[] =>
  carros
    .filter(
      ({ situacao, ultimaVistoria: ultima }) =>
        situacao !== 'inativo' &&
        ultima?.tipo === 'Retirada' &&
        (ultima.funcionarioId === fichaId || contas.some(({ id }) => id === ultima.motoristaUid)),
    )
    .map(({ placa }) => placa)

export const fraseDosCarros = (primeiroNome: string, placas: readonly string[]): string => {
  const quais = `${placas.length > 1 ? 'os veículos' : 'o veículo'} ${emLista(placas)}`
  return placas.length ? `${primeiroNome} ainda tem consigo ${quais}. Registre a devolução na Frota.` : ''
}

/** O que se cobra de quem sai: os bens com etiqueta, o uniforme e o material do almoxarifado, e o carro da empresa. */
export async function oQueTemConsigo(
  funcionarioId: string,
): Promise<{ bens: number; material: string[]; carros: string[] }> {
  const [bens, posses, carros, contas] = await Promise.all([
    lerUmaVez('ativos', onde('posseId', '==', funcionarioId)),
    lerUmaVez('almox_posses', onde(CAMPO_ID, '==', idDaPosseDaPessoa(funcionarioId))),
    lerUmaVez('veiculos'),
    lerUmaVez('usuarios', onde('funcionarioId', '==', funcionarioId)),
  ])
  return {
    bens: bens.filter(ehBemDaPessoa).length,
    material: posses.flatMap(guardada => materialPorDevolver(guardada.posses)),
    carros: carrosPorDevolver(carros, contas, funcionarioId),
  }
}
