import { somarDias } from '@/data/calendario/dias'
import { familiaDeExemplo } from '@/data/demonstracao/nomes'
import { cpfDeExemplo } from '@/data/demonstracao/numeros'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import type { Prestador } from './tipos'

const FUNCOES = [
  ['Vigilante'],
  ['Segurança', 'Vigilante'],
  ['Recepcionista'],
  ['Vigilante', 'Brigadista'],
  ['Orientador'],
]
const QUANTOS = 24

/** Quem trabalha por evento: os vigilantes entre eles também têm carteira que vence. */
export const parte: ParteDaDemonstracao = {
  gerar: hoje =>
    Array.from({ length: QUANTOS }, (_, i) => {
      const id = `prestador-${String(i + 1).padStart(2, '0')}`
      const sorteio = criarSorteio(id)
      const funcoes = FUNCOES[i % FUNCOES.length]!
      const prestador: Prestador = {
        id,
        nome: familiaDeExemplo(sorteio, sorteio.um(['M', 'F'])).nome,
        cpf: cpfDeExemplo(sorteio),
        funcoes,
        status: sorteio.chance(0.9) ? 'Ativo' : 'Inativo',
        ...(funcoes.includes('Vigilante') && {
          cnvNumero: sorteio.digitos(8),
          cnvValidade: somarDias(hoje, sorteio.inteiro(-40, 1500)),
          ...(sorteio.chance(0.8) && { reciclagemValidade: somarDias(hoje, sorteio.inteiro(-20, 600)) }),
        }),
      }
      return documento('prestadores', prestador)
    }),
}
