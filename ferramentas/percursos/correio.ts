import { abrirSmtpDeTeste, type SmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { percurso } from './percurso'

/** O servidor do percurso manda as cartas para `smtp`. */
export const percursoComCorreio = percurso.extend<{ smtp: SmtpDeTeste }>({
  // biome-ignore lint/correctness/noEmptyPattern: é por este padrão que o executor sabe de que a peça depende
  async smtp({}, usar) {
    const smtp = await abrirSmtpDeTeste()
    await usar(smtp)
    await smtp.fechar()
  },
  variaveis: ({ smtp }, usar) => usar(smtp.variaveis),
})
