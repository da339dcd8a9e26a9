import { valorNoCampo } from '@nuvem/comum/consulta'
import { aplicarEscrita } from '@nuvem/comum/escrita'
import { codificar, type DadosCrus, ehMapa } from '@nuvem/comum/valores'
import { semIndefinidos } from '../gravacao/dados'
import { ignoradoNaComparacao, rotuloDoCampo, textoDoValor } from './campos'
import { diferencasDaEquipe } from './diferencasDaEquipe'
import type { Mudanca } from './mudanca'

const LISTAS_DE_PESSOAS: ReadonlySet<string> = new Set(['escalados', 'disponiveis'])

/** Uma entrada tem tamanho: com muito a mudar junto, o que diz para onde vai o dinheiro não é o que fica de fora. */
const PRIMEIROS: ReadonlySet<string> = new Set(['chavePix', 'banco', 'agencia', 'conta', 'saldo'])
const osPrimeirosAntes = (a: string, b: string): number => Number(PRIMEIROS.has(b)) - Number(PRIMEIROS.has(a))

// O PostgreSQL devolve os campos de um mapa em outra ordem: o texto só se compara com eles em ordem.
const emOrdem = (_: string, valor: unknown): unknown =>
  ehMapa(valor) ? Object.fromEntries(Object.entries(valor).sort(([a], [b]) => (a < b ? -1 : 1))) : valor
const emTexto = (valor: unknown): string => (valor === '' ? 'null' : JSON.stringify(valor ?? null, emOrdem))

const cru = (dados: object | null): DadosCrus => codificar(semIndefinidos(dados ?? {})) as DadosCrus

/** O registro como fica com a mudança: as marcas do banco e os campos com pontos viram os valores que gravam. */
const comAMudanca = (antes: DadosCrus, depois: DadosCrus): DadosCrus =>
  aplicarEscrita(antes, { op: 'atualizar', caminho: '', dados: depois }, Date.now()) ?? {}

/** Os campos que mudaram. Uma gravação parcial só fala dos campos que traz. */
export function diferencasDeCampos(antes: object | null, depois: object | null): Mudanca[] {
  const era = cru(antes)
  const mudanca = cru(depois)
  const ficou = depois ? comAMudanca(era, mudanca) : {}
  const campos = depois ? Object.keys(mudanca) : Object.keys(era)
  return campos
    .filter(campo => !ignoradoNaComparacao(campo))
    .sort(osPrimeirosAntes)
    .flatMap(campo => {
      const [de, para] = [era, ficou].map(dados => valorNoCampo({ id: '', dados }, campo))
      if (emTexto(de) === emTexto(para)) return []
      if (LISTAS_DE_PESSOAS.has(campo)) return diferencasDaEquipe(campo, de, para, ficou.escalados ?? era.escalados)
      return [{ campo: rotuloDoCampo(campo), antes: textoDoValor(campo, de), depois: textoDoValor(campo, para) }]
    })
}
