import type { Funcionario } from '@/cadastro/tipos'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { frequenciaDeExemplo } from './demonstracao/frequencia'
import type { BiometriaFacial, DispositivoPareado } from './tipos'

/** Números quaisquer, do tamanho certo: nenhum rosto de verdade se parece com eles. */
const descritorDeExemplo = (semente: string): number[] => {
  const sorteio = criarSorteio(`rosto ${semente}`)
  return Array.from({ length: 128 }, () => sorteio.inteiro(-4000, 4000) / 10_000)
}

/** Um tablet em cada posto de vários turnos, e dois que acompanham os eventos. O primeiro é pareado ao abrir a casa. */
function relogiosDeExemplo(postos: readonly Posto[]): DispositivoPareado[] {
  const nosPostos = postos
    .filter((_, i) => i % 4 === 0)
    .map(({ id, nome, clienteId }) => ({ nome: `Relógio ${nome}`, postoId: id, clienteId, postosIds: [id] }))
  return [...nosPostos, { nome: 'Quiosque Portão A' }, { nome: 'Quiosque Portão B' }].map((relogio, i) => ({
    id: `dispositivo-${String(i + 2).padStart(2, '0')}`,
    ativo: true,
    ...relogio,
  }))
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro'],
  gerar(hoje, acervo) {
    const pessoas = new Map(acervo<Funcionario>('funcionarios').map(pessoa => [pessoa.id, pessoa]))
    const relogios = relogiosDeExemplo(acervo<Posto>('postos')).map(relogio => documento('dispositivos', relogio))
    const rostos = acervo<Lotacao>('escalas').flatMap(({ funcionarioId }) => {
      const pessoa = pessoas.get(funcionarioId)
      if (!pessoa || pessoa.vinculo === 'Freelancer') return []
      const bate = documento('funcionarios', { id: pessoa.id, usaPontoFacial: true })
      // Quem entrou há pouco, e um ou outro, ainda não passou pelo cadastro do rosto.
      if (criarSorteio(`relógio ${pessoa.id}`).chance(0.06)) return [bate]
      const rosto: BiometriaFacial = {
        id: `rosto-${pessoa.id.slice(7)}`,
        funcionarioId: pessoa.id,
        nome: pessoa.nome,
        descriptor: descritorDeExemplo(pessoa.id),
        ativo: true,
      }
      return [bate, documento('biometria', rosto)]
    })
    return [...relogios, ...rostos, ...frequenciaDeExemplo(hoje, acervo)]
  },
}
