/*
 * Builds the demonstration's face records from the people and the lotações in the acervo, the two
 * parts named in depoisDe. For a lotação whose person is found and isn't a 'Freelancer', it emits
 * a document that turns on usaPontoFacial, followed by zero, one or two biometria documents.
 * rostosDe draws how many, and descritorDeExemplo supplies the numbers.
 */
import type { Funcionario } from '@/cadastro/tipos'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { amostrasParaGravar } from '@/data/rosto/faceAmostras'
import type { Lotacao } from '@/escalas/tipos'
import type { BiometriaFacial } from '../tipos'
import { descritorDeExemplo } from './demonstracao/descritorDeExemplo'

function rostosDe({ id, nome }: Funcionario, hoje: string): BiometriaFacial[] {
  const sorteio = criarSorteio(`relógio ${id}`)
  // Quem entrou há pouco, e um ou outro, ainda não passou pelo cadastro do rosto.
  if (sorteio.chance(0.06)) return []
  const descriptor = descritorDeExemplo(id)
  // Passing descriptor as the origin keeps the extra reading close to the same person: a draw of
  // 30 asks for a distance of 0.30.
  const outraLeitura = (qual: string) => descritorDeExemplo(`${id} ${qual}`, descriptor, sorteio.inteiro(20, 42) / 100)
  const amostras = Array.from({ length: sorteio.inteiro(0, 2) }, (_, i) => outraLeitura(`amostra ${i}`))
  const daPessoa = { id: `rosto-${id.slice(7)}`, funcionarioId: id, nome }
  const emUso = { ...daPessoa, descriptor, ativo: true, amostras: amostrasParaGravar(amostras) }
  if (!sorteio.chance(0.05)) return [emUso]
  const anterior = { descriptor: outraLeitura('anterior'), ativo: false, substituidoEm: `${hoje}T03:00:00.000Z` }
  // The '-anterior' id comes after the spread so that it replaces the one from daPessoa; otherwise
  // both records would carry the same id.
  return [emUso, { ...daPessoa, id: `${daPessoa.id}-anterior`, ...anterior }]
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro', 'escalas'],
  gerar(hoje, acervo) {
    const pessoas = mapaPorId(acervo<Funcionario>('funcionarios'))
    return acervo<Lotacao>('escalas').flatMap(({ funcionarioId }) => {
      const pessoa = pessoas.get(funcionarioId)
      if (!pessoa || pessoa.vinculo === 'Freelancer') return []
      return [
        documento('funcionarios', { id: pessoa.id, usaPontoFacial: true }),
        ...rostosDe(pessoa, hoje).map(rosto => documento('biometria', rosto)),
      ]
    })
  },
}
