/*
 * Declares who may read and write each collection of documents and which indices it has, plus the
 * rule for the badge configuration. Reading rules come from shared helpers; writing is decided
 * here or by the functions in the `direitos` modules. Letters, issued documents and issued badges
 * refuse whatever write is judged by this table. Only models and their versions can accept one,
 * and a version depends on the change made to its model.
 */
import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { ehCriacao } from '@nuvem/comum/mudanca'
import { type Ator, doServidor, leituraDe } from '@/sessao/permissoes/ator'
import { assinaOsCampos } from '@/sessao/permissoes/autoria'
import type { RegrasDeConfig } from '@/sessao/permissoes/config'
import { abreCrachas, gravaCrachas } from './crachas/direitos'
import { gravaModelo, versaoDoModelo } from './modelos/direitos'

/**
 * Answers false whoever asks, administrators included, because it does not even look at the actor.
 */
const soOServidor = () => false

export const acesso: TabelaDeAcesso<Ator> = {
  cartas_apresentacao: {
    ...leituraDe('cartas_apresentacao'),
    escreve: soOServidor,
    // O número continua no livro, com o dia e quem emitiu.
    esvazia: ['funcionarioId', 'pessoa', 'observacao', 'motivoOutro', 'motivoCancelamento'],
    indices: [['data'], ['funcionarioId']],
  },
  cartas_apresentacao_numeracao: doServidor('cartas_apresentacao_numeracao'),
  modelos_documentos: {
    ...leituraDe('modelos_documentos'),
    escreve: gravaModelo,
    assina: assinaOsCampos({ atualizadoPor: 'nome' }),
  },
  modelos_documentos_versoes: {
    ...leituraDe('modelos_documentos_versoes'),
    // Só nasce junto com a mudança de que é a cópia; quem pode fazer essa, já se conferiu.
    escreve(quem, mudanca, outro) {
      // A change with no `depois` leaves the three fields undefined instead of throwing, and the
      // checks below decide.
      const { modeloId, versao, porUid } = mudanca.depois ?? {}
      // Compares the model before and after the same set of changes. If it goes from version 3 to
      // 4, the copy must say 4: a copy saying 3 differs from the new state and is refused. If the
      // model's version did not move, both sides are equal and no number can pass the two
      // comparisons.
      const [antes, agora] = [outro('modelos_documentos', modeloId, 'antes'), outro('modelos_documentos', modeloId)]
      return (
        ehCriacao(mudanca) &&
        porUid === quem.uid &&
        versao === versaoDoModelo(agora) &&
        versao !== versaoDoModelo(antes)
      )
    },
    assina: assinaOsCampos({ porNome: 'nome' }),
    indices: [['modeloId', 'versao']],
  },
  documentos_emitidos: {
    ...leituraDe('documentos_emitidos'),
    escreve: soOServidor,
    // O número fica, com o dia e quem emitiu.
    esvazia: ['valores', 'alvo.id', 'alvo.nome', 'motivoDasLacunas'],
    indices: [['modeloId', 'numero']],
  },
  crachas_emitidos: {
    ...leituraDe('crachas_emitidos'),
    escreve: soOServidor,
    indices: [['loteId'], ['funcionarioId']],
  },
}

/**
 * The same pair of rights covers the whole `crachas` document, which is also where the layout page
 * reads the saved signatures.
 */
export const config: RegrasDeConfig = {
  crachas: { le: abreCrachas, escreve: gravaCrachas },
}
