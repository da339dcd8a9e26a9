import { alinharElementos, type ModoDeAlinhar } from '../../editor/geometria'
import type { ModeloDeCracha } from '../tipos'
import { trocarElemento } from './elementos'

/** Encosta o elemento numa borda do cartão, ou o centra nele, como se vê: também quando está girado. */
export function alinharNoCartao(modelo: ModeloDeCracha, id: string, modo: ModoDeAlinhar): ModeloDeCracha {
  const { larguraMm, alturaMm } = modelo
  return trocarElemento(modelo, id, elemento => {
    const { x, y, largura, altura, rotacao: rot, travado, tipo } = elemento
    const naRegua = {
      id,
      tipo,
      rot,
      travado,
      x: x * larguraMm,
      y: y * alturaMm,
      w: largura * larguraMm,
      h: altura * alturaMm,
    }
    const [posto] = alinharElementos([naRegua], [id], modo, { w: 100 * larguraMm, h: 100 * alturaMm })
    return posto === naRegua ? elemento : { ...elemento, x: posto!.x / larguraMm, y: posto!.y / alturaMm }
  })
}
