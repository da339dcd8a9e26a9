import { somarDias } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import type { Lotacao } from '@/escalas/tipos'
import type { Funcionario } from '../tipos'
import { papeisExigidos } from './papeisExigidos'
import type { DocumentoDaPessoa } from './situacaoDosPapeis'

/** Cada papel é um arquivo de verdade: as pastas de uma parte do quadro bastam para conhecer a tela. */
const PASTAS = 12

export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro'],
  gerar(hoje, acervo) {
    const pessoas = new Map(acervo<Funcionario>('funcionarios').map(p => [p.id, p]))
    return acervo<Lotacao>('escalas')
      .filter((_, i) => i % 16 === 0)
      .slice(0, PASTAS)
      .flatMap(({ funcionarioId }) => {
        const pessoa = pessoas.get(funcionarioId)!
        const sorteio = criarSorteio(`papéis ${funcionarioId}`)
        const chegouEm = (dia: string) => (pessoa.admissao && pessoa.admissao > dia ? pessoa.admissao : dia)
        return papeisExigidos(pessoa, hoje)
          .filter(() => sorteio.chance(0.85))
          .map(({ tipo, rotulo }) => {
            const nome = `${tipo}.pdf`
            const registro: Omit<DocumentoDaPessoa, 'arquivoUrl' | 'caminho' | 'tamanhoBytes' | 'contentType'> = {
              id: `papel-${funcionarioId.slice(7)}-${tipo}`,
              funcionarioId,
              tipo,
              nome,
              enviadoPor: 'Rosana Teixeira',
              enviadoEm: `${chegouEm(somarDias(hoje, -sorteio.inteiro(1, 200)))}T14:00:00.000Z`,
              observacao: '',
              arquivado: false,
            }
            return {
              ...documento('funcionarios_documentos', registro),
              arquivo: {
                caminho: `pessoal/documentos/${funcionarioId}/${tipo}/${nome}`,
                linhas: [rotulo, pessoa.nome, 'Documento de exemplo, sem valor.'],
              },
            }
          })
      })
  },
}
