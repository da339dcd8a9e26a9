/*
 * Measures the time from opening the punch page to a button that can be pressed, on a slowed
 * phone. A weak line stands between the browser and a server of its own, and the result is given
 * in seconds against a limit.
 */
import { entrarComo } from '@ferramentas/base/entradas'
import { abrirLinhaFraca } from '@ferramentas/base/linhaFraca'
import { abrirNavegador } from '@ferramentas/base/navegador'
import { abrirServidorProprio } from '@ferramentas/base/servidorProprio'
import { cronometrar, type Medir } from '@ferramentas/medidas/medida'
import { CELULAR } from '@ferramentas/percursos/percurso'

const POUCO_SINAL = { kbitPorSegundo: 400, idaEVoltaMs: 400, atrasadosPorCento: 1 }
const VEZES_MAIS_LENTO = 6

/** Um telefone barato, que ainda não tem nada do sistema, até o botão aceitar o dedo. */
export const medir: Medir = async () => {
  const servidor = await abrirServidorProprio()
  const linha = await abrirLinhaFraca(servidor.endereco, POUCO_SINAL)
  const navegador = await abrirNavegador()
  try {
    // The line's address replaces the server's, so the traffic of this context crosses the weak
    // line.
    const contexto = await entrarComo(navegador, { ...servidor, endereco: linha.endereco }, 'colaborador', CELULAR)
    const celular = await contexto.newPage()
    const cdp = await contexto.newCDPSession(celular)
    // Set before the stopwatch starts, so the whole timed load runs six times slower.
    await cdp.send('Emulation.setCPUThrottlingRate', { rate: VEZES_MAIS_LENTO })
    const ms = await cronometrar(async () => {
      await celular.goto('/app/ponto-celular', { timeout: 60_000 })
      // A trial click waits until the button is actionable but does not press it, so no punch is
      // made. The timeout is well above the 125-second limit, so a slow run still yields a number.
      await celular.getByRole('button', { name: 'Bater ponto', exact: true }).click({ trial: true, timeout: 300_000 })
    })
    return {
      nome: 'segundos até bater o ponto pela primeira vez, num telefone com pouco sinal',
      valor: ms / 1000,
      limite: 125,
    }
  } finally {
    // Closed from the outside in: the browser uses the line, and the line uses the server.
    await navegador.close()
    await linha.fechar()
    await servidor.fechar()
  }
}
