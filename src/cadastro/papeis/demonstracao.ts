/*
 * Builds the sample document folders for the demonstration data. It runs after the registration
 * part because it reads the employees that part supplies. Some people get every required paper,
 * others may miss a few, and the rest get none. All the records of one person point to the same
 * PDF.
 */
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import { rotaDoArquivo } from '@nuvem/comum/rotas'
import { somarDias } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { pdfDeExemplo } from '@/data/demonstracao/pdf'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import type { Lotacao } from '@/escalas/tipos'
import { quemSeMostra } from '../demonstracao/primeiros'
import type { Funcionario } from '../tipos'
import { papeisExigidos } from './papeisExigidos'
import type { DocumentoDaPessoa } from './situacaoDosPapeis'

/** Além das completas: nestas falta um papel ou outro. */
const PASTAS_POR_COMPLETAR = 12

/** Cada pessoa tem um PDF só, com a pasta inteira digitalizada: um arquivo por papel atrasaria a primeira partida. */
const ARQUIVO = 'Pasta digitalizada.pdf'

export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro'],
  gerar(hoje, acervo, ambiente) {
    const pessoas = acervo<Funcionario>('funcionarios')
    const completas = quemSeMostra(pessoas, hoje)
    // Takes positions 0, 16, 32 and so on, up to 176, so a full dozen needs at least 177
    // assignments. Repeated people, or ones already among the complete folders, merge in the set
    // below.
    const porCompletar = acervo<Lotacao>('escalas')
      .filter((_, i) => i % 16 === 0)
      .slice(0, PASTAS_POR_COMPLETAR)
    const comPasta = new Set([...completas, ...porCompletar.map(({ funcionarioId }) => funcionarioId)])
    return pessoas
      .filter(({ id }) => comPasta.has(id))
      .flatMap(pessoa => {
        const { id: funcionarioId, nome, admissao } = pessoa
        const sorteio = criarSorteio(`papéis ${funcionarioId}`)
        // Complete folders keep everything without drawing; in the others each paper has an 85%
        // chance of staying.
        const papeis = papeisExigidos(pessoa, hoje).filter(() => completas.has(funcionarioId) || sorteio.chance(0.85))
        const bytes = pdfDeExemplo([nome, ...papeis.map(({ rotulo }) => rotulo), 'Documentos de exemplo, sem valor.'])
        const caminho = caminhoDaColecao(ambiente, `pessoal/documentos/${funcionarioId}/pasta.pdf`)
        const dia = somarDias(hoje, -sorteio.inteiro(1, 200))
        // No folder is scanned before the person was hired: a draw of 100 days ago for someone
        // hired 30 days ago becomes the hiring day.
        const digitalizadaEm = admissao && admissao > dia ? admissao : dia
        return papeis.map(({ tipo }, i) => {
          const registro: DocumentoDaPessoa = {
            id: `papel-${funcionarioId.slice(7)}-${tipo}`,
            funcionarioId,
            tipo,
            nome: ARQUIVO,
            caminho,
            arquivoUrl: rotaDoArquivo(caminho),
            tamanhoBytes: bytes.length,
            contentType: 'application/pdf',
            enviadoPor: 'Rosana Teixeira',
            enviadoEm: `${digitalizadaEm}T14:00:00.000Z`,
            observacao: '',
            arquivado: false,
          }
          // The bytes travel with the first record alone, since the others share its path.
          return { ...documento('funcionarios_documentos', registro), ...(!i && { arquivo: { caminho, bytes } }) }
        })
      })
  },
}
