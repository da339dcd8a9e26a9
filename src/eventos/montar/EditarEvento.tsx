/*
 * Opens the same event window to edit or, with `copia`, to duplicate.
 */
import type { PropsDoGesto } from '../agenda/gestos'
import { JanelaDoEvento } from './JanelaDoEvento'

export const EditarEvento = (props: PropsDoGesto) => <JanelaDoEvento {...props} />
export const DuplicarEvento = (props: PropsDoGesto) => <JanelaDoEvento {...props} copia />
