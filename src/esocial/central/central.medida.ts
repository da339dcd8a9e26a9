/*
 * Measures how much slower the Central opens with twelve months of events than with one. It seeds
 * the current month, times the opening, seeds the eleven earlier months and times again on the
 * same server. The result is the ratio of the two medians, so the machine's own speed weighs less
 * than it would in a plain time.
 */
import { abrirServidorProprio } from '@ferramentas/base/servidorProprio'
import { AQUECIMENTO, cronometrar, type Medir, mediana } from '@ferramentas/medidas/medida'
import { naPagina } from '@ferramentas/medidas/naPagina'
import { RAIZ } from '@ferramentas/percursos/percurso'
import { Lote } from '@nuvem/servidor/banco'
import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import { somarMeses } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'

const EVENTOS_POR_MES = 5_000

/**
 * The month offset and the index both enter the document path, so one month's batch does not
 * overwrite another's.
 */
function mesDeEventos(mesesAtras: number): Lote {
  const lote = new Lote()
  const dia = somarMeses(hoje(), -mesesAtras)
  for (let i = 0; i < EVENTOS_POR_MES; i++)
    lote.gravar(`${RAIZ}/esocial_eventos/medida-${mesesAtras}-${i}`, {
      codigo: 'S-1200',
      situacao: 'aceito',
      ambiente: 'falso',
      empresaId: SERVICOS,
      rotulo: `Pessoa ${i}`,
      competencia: dia.slice(0, 7),
      criadoEm: `${dia}T12:00:00.000Z`,
    })
  return lote
}

export const medir: Medir = async () => {
  const servidor = await abrirServidorProprio({})
  return naPagina(servidor, 'rh', async pagina => {
    async function abrir() {
      await pagina.goto(`/app/esocial?empresa=${SERVICOS}`)
      // The opening counts as finished when this button appears, not when navigation returns.
      await pagina.getByRole('button', { name: 'Aprovar todos' }).waitFor()
    }
    async function tempoDeAbrir() {
      const tempos: number[] = []
      // The first AQUECIMENTO runs are thrown away and the median comes from the five that follow.
      for (let i = 0; i < AQUECIMENTO + 5; i++) tempos.push(await cronometrar(abrir))
      return mediana(tempos.slice(AQUECIMENTO))
    }
    await servidor.semear(mesDeEventos(0))
    const comUm = await tempoDeAbrir()
    // Months 1 to 11 join month 0, taking the total from 5,000 to 60,000 events.
    for (let mes = 1; mes < 12; mes++) await servidor.semear(mesDeEventos(mes))
    const valor = (await tempoDeAbrir()) / comUm
    return { nome: 'abrir a Central do eSocial com 12 meses de eventos, sobre abrir com um', valor, limite: 1.5 }
  })
}
