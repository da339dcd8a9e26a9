import type { Plugin } from 'vite'

/** `height: 90dvh`, mas não um seletor, nem uma variável: essa aceita qualquer texto, e valeria a última. */
const COM_DVH = /(?<![\w-])([a-z][\w-]*\s*:[^:;{}]*\ddvh[^;{}]*)(?=[;}])/g

export const comAlturaDeAntes = (folha: string): string =>
  folha.replace(COM_DVH, regra => `${regra.replace(/(?<=\d)dvh/g, 'vh')};${regra}`)

/** Um navegador que não conhece a altura sem as barras dele (`dvh`, do Chrome 108 em diante) fica com a altura inteira. */
export const alturaDaTela = (): Plugin => ({
  name: 'altura-da-tela',
  apply: 'build',
  transform: { filter: { id: /\.css(?:\?|$)/ }, handler: comAlturaDeAntes },
})
