/*
 * Gathers what prevents a file from coming out in a layout and what merely deserves a warning.
 * Missing company data comes first, then the checks specific to the layout, and finally the two
 * are merged without repetition. Layouts with no checks of their own pass with the company data
 * and registration width checks alone.
 */
import { faltasNosDadosDaOperadora } from '../dadosDaEmpresa'
import { conferirPedidoRioCard, entradaDoPedidoRioCard } from '../riocard/pedido'
import { conferirArquivoVR } from '../vr/conferirArquivo'
import { entradaDoArquivoVR } from '../vr/entrada'
import { CAMPO_DO_PRODUTO, produtoVRDoPedido } from '../vr/produtos'
import { LIMITES_DA_ALELO } from '../vt/alelo'
import { LIMITES_DA_APB } from '../vt/apb'
import { conferirUsuarios } from '../vt/usuarios'
import { larguraDaMatricula } from './larguraDaMatricula'
import { listaDeNomes } from './pessoa'
import { emLatin1 } from './posicional'
import type { BloqueioDoLeiaute, Conferencia, PedidoDeArquivo } from './tipos'

type Achados = Conferencia<BloqueioDoLeiaute>

function naVR(pedido: PedidoDeArquivo): Achados {
  // Any benefit other than VA is checked as VR.
  const vale = pedido.beneficio === 'VA' ? 'VA' : 'VR'
  const { entrada, hoje, avisos: daEntrada } = entradaDoArquivoVR(pedido)
  const { bloqueios, avisos } = conferirArquivoVR(entrada, hoje)
  const { aviso, bloqueia } = produtoVRDoPedido(vale, pedido.dados)
  // The product message goes to the front of whichever list it belongs to, and as a block it
  // carries the field to be corrected.
  if (aviso && bloqueia) bloqueios.unshift({ texto: aviso, aba: 'essencial', campo: CAMPO_DO_PRODUTO[vale] })
  else if (aviso) avisos.unshift(aviso)
  return { bloqueios, avisos: [...daEntrada, ...avisos] }
}

function naRioCard(pedido: PedidoDeArquivo): Achados {
  // Building the input already finds problems; they are kept in `daEntrada` and placed before
  // those of the check itself.
  const { entrada, hoje, ...daEntrada } = entradaDoPedidoRioCard(pedido)
  const { bloqueios, avisos } = conferirPedidoRioCard(entrada, hoje)
  // Tested after conversion to Latin-1, so a registration number that has nothing left to write
  // also counts as missing.
  const semMatricula = pedido.pessoas.filter(({ func }) => !emLatin1(func.matricula)).map(({ func }) => func.nome)
  if (semMatricula.length) bloqueios.push({ texto: `sem matrícula na ficha: ${listaDeNomes(semMatricula)}.` })
  return { bloqueios: [...daEntrada.bloqueios, ...bloqueios], avisos: [...daEntrada.avisos, ...avisos] }
}

function doLeiaute(layoutId: string, pedido: PedidoDeArquivo): Achados {
  if (layoutId === 'vr') return naVR(pedido)
  if (layoutId === 'riocard') return naRioCard(pedido)
  if (layoutId !== 'apb' && layoutId !== 'alelo') return { bloqueios: [], avisos: [] }
  // These two layouts share one check and differ in the limits. It returns plain sentences, so the
  // blocks carry no field to go to.
  const { bloqueios, avisos } = conferirUsuarios(pedido, layoutId === 'apb' ? LIMITES_DA_APB : LIMITES_DA_ALELO)
  return { bloqueios: bloqueios.map(texto => ({ texto })), avisos }
}

function avisoDasMatriculas(layoutId: string, { pessoas }: PedidoDeArquivo): string[] {
  const largura = larguraDaMatricula(layoutId)
  // A null width skips everybody. With VR's 10, a registration number of 11 characters gets the
  // warning.
  const nomes = pessoas.flatMap(({ func }) => (largura && emLatin1(func.matricula).length > largura ? func.nome : []))
  return nomes.length ? [`a matrícula de ${listaDeNomes(nomes)} passa de ${largura} caracteres e vai cortada.`] : []
}

/** O que impede o arquivo inteiro, a começar pelo que falta nos dados da empresa. */
export function conferirNoLeiaute(layoutId: string, pedido: PedidoDeArquivo): Achados {
  const faltas = faltasNosDadosDaOperadora(layoutId, pedido.dados).map(
    ({ frase, campo: { aba, chave } }): BloqueioDoLeiaute => ({ texto: frase, aba, campo: chave }),
  )
  const { bloqueios, avisos } = doLeiaute(layoutId, pedido)
  // A field already reported as missing is not reported again by the layout. Blocks without a
  // field match none of them and pass.
  const outros = bloqueios.filter(({ campo }) => !faltas.some(falta => falta.campo === campo))
  // The map keeps one block for each text, in the position where that text first appeared.
  return {
    bloqueios: [...new Map([...faltas, ...outros].map(bloqueio => [bloqueio.texto, bloqueio])).values()],
    avisos: [...new Set([...avisos, ...avisoDasMatriculas(layoutId, pedido)])],
  }
}
