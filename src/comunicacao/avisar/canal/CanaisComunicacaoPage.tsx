/*
 * Opens the communication centre on its channels tab.
 */
import { CentralComunicacaoPage } from '../central/CentralComunicacaoPage'

export const CanaisComunicacaoPage = () => <CentralComunicacaoPage aba="canais" />
