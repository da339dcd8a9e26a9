import { comoMapa, ehMapa } from '@nuvem/comum/valores'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import { comoTexto } from '@/data/texto/basico'
import { inteiroPositivo } from '@/data/texto/numeros'
import { fatoresDasFuncoes } from './custo'
import type { UsoPorTipo } from './precos'

/** O que o servidor inteiro usou num dia, contado por ele mesmo. Coleção `uso_dados_projeto`. */
export interface UsoDoProjeto {
  dia: Dia
  banco: { leituras: number; gravacoes: number; exclusoes: number }
  funcoes: Record<string, { chamadas: number; segundos: number }>
  storage: { bytesEnviados: number; operacoes: number; bytesGuardados: number }
  /** Por que a contagem daquele dia não se pôde ler. */
  erroGeral: { codigo: string; mensagem: string } | null
  lidoEm: string
}

export type MedidasDoProjeto = Omit<UsoDoProjeto, 'erroGeral' | 'lidoEm'>

const segundosDe = (valor: unknown): number =>
  typeof valor === 'number' && Number.isFinite(valor) && valor > 0 ? valor : 0

const lerErro = (valor: unknown): UsoDoProjeto['erroGeral'] =>
  ehMapa(valor) ? { codigo: comoTexto(valor.codigo), mensagem: comoTexto(valor.mensagem) } : null

/** As medidas de um registro de `uso_dados_projeto`; nulo quando ele não diz de que dia é. */
export function lerUsoDoServidor(documento: unknown): MedidasDoProjeto | null {
  const { dia, banco, funcoes, storage } = comoMapa(documento)
  if (!ehDiaIso(dia)) return null
  const { leituras, gravacoes, exclusoes } = comoMapa(banco)
  const { bytesEnviados, operacoes, bytesGuardados } = comoMapa(storage)
  return {
    dia,
    banco: {
      leituras: inteiroPositivo(leituras),
      gravacoes: inteiroPositivo(gravacoes),
      exclusoes: inteiroPositivo(exclusoes),
    },
    funcoes: Object.fromEntries(
      Object.entries(comoMapa(funcoes)).map(([nome, valor]) => {
        const { chamadas, segundos } = comoMapa(valor)
        return [nome, { chamadas: inteiroPositivo(chamadas), segundos: segundosDe(segundos) }]
      }),
    ),
    storage: {
      bytesEnviados: inteiroPositivo(bytesEnviados),
      operacoes: inteiroPositivo(operacoes),
      bytesGuardados: inteiroPositivo(bytesGuardados),
    },
  }
}

/** Os dias que se leem, em ordem. */
export const lerRetratos = (documentos: readonly unknown[]): UsoDoProjeto[] =>
  documentos
    .flatMap(documento => {
      const medidas = lerUsoDoServidor(documento)
      const { erroGeral, lidoEm } = comoMapa(documento)
      return medidas ? [{ ...medidas, erroGeral: lerErro(erroGeral), lidoEm: comoTexto(lidoEm) }] : []
    })
    .sort((a, b) => a.dia.localeCompare(b.dia))

/** Os arquivos guardados não entram: são a média do mês, e a soma dos dias os contaria trinta vezes. */
export function usoPorTipo({ banco, funcoes, storage }: MedidasDoProjeto): UsoPorTipo {
  const chamadas = Object.values(funcoes)
  const ms = Math.round(somaDe(chamadas, ({ segundos }) => segundos) * 1_000)
  return {
    'fs-leitura': banco.leituras,
    'fs-gravacao': banco.gravacoes,
    'fs-exclusao': banco.exclusoes,
    'fn-chamada': somaDe(chamadas, funcao => funcao.chamadas),
    'fn-cpu': ms * fatoresDasFuncoes.miliVcpu,
    'fn-memoria': ms * fatoresDasFuncoes.memoriaMiB,
    'st-saida': storage.bytesEnviados,
    'st-op-b': storage.operacoes,
  }
}
