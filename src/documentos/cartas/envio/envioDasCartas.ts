/** A espécie de envio: diz que contatos do cliente recebem a carta. */
export const ENVIO_DAS_CARTAS = 'dp.carta-apresentacao'
