/*
 * Opens three groups of companies of different sizes on one test PostgreSQL and turns what each
 * group reports into ratios or counts, with a limit for each. The groups of 20 and 200 are
 * compared to see how a cost grows with the number of companies, and the third, of 150, serves
 * only for the wait at the busy hour. Everything runs in sequence, because a first punch and a
 * second one are measured apart.
 */
import type { Medir } from '@ferramentas/medidas/medida'
import { BATIDAS_POR_SEGUNDO, MuitasEmpresas } from '@ferramentas/medidas/muitasEmpresas'
import { abrirPostgresDeTeste } from '@nuvem/servidor/armazem/postgresDeTeste'

const POUCAS = 20
/**
 * Ten times `POUCAS`: a cost growing in step with the companies would give a ratio near 10, far
 * above the 1.5 and 1.2 accepted below.
 */
const MUITAS = 200
const COM_BATIDAS = 150
const DE_UMA_VEZ = 100

export const medir: Medir = async () => {
  const postgres = await abrirPostgresDeTeste()
  // Filled as each group opens, so that if the third fails the `finally` still closes the first
  // two.
  const abertas: MuitasEmpresas[] = []
  try {
    for (const quantas of [POUCAS, MUITAS, COM_BATIDAS]) abertas.push(await MuitasEmpresas.abrir(postgres, quantas))
    const [poucas, muitas, comBatidas] = abertas as [MuitasEmpresas, MuitasEmpresas, MuitasEmpresas]
    const [emPoucas, emMuitas] = [await poucas.emSossego(), await muitas.emSossego()]
    // A primeira ainda toma a vez dos gatilhos.
    const [primeira, seguinte] = [await poucas.umaBatida(), await poucas.umaBatida()]
    const deUmaVez = await poucas.deUmaVez(DE_UMA_VEZ)
    const { emSossego, aHoraCheia } = await comBatidas.ateAResposta()
    const entreElas = `com ${MUITAS} empresas ÷ com ${POUCAS}`
    return [
      {
        nome: `gravações de um minuto em que nada se passa, ${entreElas}`,
        valor: emMuitas.minuto.todas / emPoucas.minuto.todas,
        limite: 1.5,
      },
      {
        nome: 'gravações quando chega um quarto de hora em que nada se passa ÷ empresas',
        valor: emMuitas.quartoDeHora.todas / MUITAS,
        limite: 5,
      },
      {
        nome: `comandos ao PostgreSQL para abrir o servidor, ${entreElas}`,
        valor: muitas.comandosAoAbrir / poucas.comandosAoAbrir,
        limite: 1.2,
      },
      {
        nome: 'gravações do próprio servidor de que ele ainda se lembra um dia depois ÷ empresas',
        valor: (await muitas.lembradasAmanha()) / MUITAS,
        limite: 1,
      },
      { nome: 'gravações de uma batida, com os seus gatilhos', valor: primeira.gravacoes, limite: 4 },
      { nome: 'comandos ao PostgreSQL de uma batida, com os seus gatilhos', valor: seguinte.comandos, limite: 26 },
      { nome: `gravações de cada batida, com ${DE_UMA_VEZ} ao mesmo tempo`, valor: deUmaVez.gravacoes, limite: 2 },
      {
        nome: `planos que o PostgreSQL faz para cada batida, com ${DE_UMA_VEZ} ao mesmo tempo`,
        valor: deUmaVez.planos,
        limite: 1,
      },
      {
        nome: `gravações até uma batida ter resposta, à hora cheia ÷ em sossego (${COM_BATIDAS} empresas, ${BATIDAS_POR_SEGUNDO} batidas por segundo)`,
        valor: aHoraCheia / emSossego,
        limite: 3,
      },
    ]
  } finally {
    // The groups close before the PostgreSQL they were opened on.
    for (const aberta of abertas) await aberta.fechar()
    await postgres.parar()
  }
}
