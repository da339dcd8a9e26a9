import type { Salas } from '@/shell/inicio/salas'

const porSala = Object.values(import.meta.glob<Partial<Salas>>('./*/telas.ts', { eager: true, import: 'sala' }))

const juntar = <Grupo extends keyof Salas>(grupo: Grupo): Salas[Grupo] =>
  Object.assign({}, ...porSala.map(sala => sala[grupo]))

/** As telas de todas as salas da casa: chave da tela → o arquivo que a desenha. */
export const salas: Salas = {
  telas: juntar('telas'),
  lugares: juntar('lugares'),
  publicas: juntar('publicas'),
  pecas: juntar('pecas'),
}
