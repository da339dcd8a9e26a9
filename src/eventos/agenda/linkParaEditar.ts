export const EDITAR_NO_ENDERECO = 'editar'

/** A tela dos eventos, já com o formulário desta noite aberto. */
export const linkParaEditar = (eventoId: string): string =>
  `/app/eventos?${EDITAR_NO_ENDERECO}=${encodeURIComponent(eventoId)}`
