/*
 * Builds the demonstration data for document models: the models with their version history, sixty
 * issued documents and the numbering counter. It runs after the parts listed in `depoisDe`,
 * because it reads their companies, people, postos, clients and contracts from `acervo`. The
 * issued documents go through `valoresDoAlvo` and `documentoDoPedido`, so their values are worked
 * out by shared code and not written by hand. Dates count back from `hoje`, and each draw is
 * seeded by the document's number.
 */
import type { Cliente, Empresa, Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { Contrato } from '@/faturamento/tipos'
import { valoresDeExemplo } from './campos/preencher'
import { valoresDoAlvo } from './campos/valoresDoAlvo'
import { prepararCadastros } from './emitir/cadastrosDaEmissao'
import { candidatosDoAlvo } from './emitir/candidatosDoAlvo'
import { documentoDoPedido } from './emitir/documentoEmitido'
import type { ModeloDeDocumento, SituacaoDoModelo } from './modelo'
import { modeloProntoComoModelo } from './prontos/modelosProntosDeDocumento'

const ADMIN = { uid: QUEM_ENTRA.admin.uid, nome: QUEM_ENTRA.admin.nome }
const RH = { uid: QUEM_ENTRA.rh.uid, nome: QUEM_ENTRA.rh.nome }

/**
 * Each key must be the id of a ready-made model, as `comVersoes` takes the lookup for granted.
 * Documents are issued only from the ones marked `publicado`.
 */
const MODELOS: Readonly<Record<string, SituacaoDoModelo>> = {
  'declaracao-de-vinculo': 'publicado',
  'declaracao-de-renda': 'publicado',
  'autorizacao-de-desconto': 'publicado',
  'termo-de-confidencialidade': 'publicado',
  'comunicado-interno': 'publicado',
  'contrato-de-servicos': 'publicado',
  'troca-de-equipe': 'rascunho',
  'carta-de-recomendacao': 'arquivado',
}
/**
 * Also the last number handed out, which the counter at the end of `gerar` records.
 */
const EMITIDOS = 60
/** O último mês de uso é o mais cheio. */
const DIAS_ENTRE_EMISSOES = 5

const NOTA: Readonly<Record<SituacaoDoModelo, string>> = {
  publicado: 'Publicado',
  rascunho: 'Rascunho',
  arquivado: 'Arquivado',
}

/**
 * Returns the model followed by its two versions: first the ready-made one, then the one with the
 * footer and its situation. The main record repeats the content of the last version.
 */
function comVersoes(id: string, situacao: SituacaoDoModelo, criadoEm: Dia): DocumentoDeExemplo[] {
  const pronto = modeloProntoComoModelo(id)!
  const ajustado: ModeloDeDocumento = { ...pronto, situacao, rodape: 'Documento emitido pelo sistema da empresa.' }
  // Version 1 is dated `criadoEm` and version 2 the day after, because the index serves both as
  // day offset and, plus one, as version number.
  const versoes = [
    { modelo: pronto, nota: `Criado do modelo pronto "${pronto.nome}"` },
    { modelo: ajustado, nota: NOTA[situacao] },
  ].map((versao, i) => ({ ...versao, versao: i + 1, em: `${somarDias(criadoEm, i)}T14:20:00.000Z` }))
  // The model's update time comes from its last version, so the two records agree.
  const { em } = versoes.at(-1)!
  return [
    documento('modelos_documentos', {
      ...ajustado,
      id: `modelo-${id}`,
      versao: versoes.length,
      atualizadoEmISO: em,
      atualizadoPor: ADMIN.nome,
    }),
    ...versoes.map(versao =>
      documento('modelos_documentos_versoes', {
        ...versao,
        id: `modelo-${id}-${versao.versao}`,
        modeloId: `modelo-${id}`,
        porUid: ADMIN.uid,
        porNome: ADMIN.nome,
      }),
    ),
  ]
}

/** Oito modelos, e o que já saiu dos publicados: alguns papéis com uma linha para preencher à caneta. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro', 'escalas', 'faturamento'],
  gerar(hoje, acervo) {
    // 60 × 5 + 10 puts creation 310 days back. Version 2 follows at 309 days and the first
    // document at 300, so no document predates the version it cites.
    const criadoEm = somarDias(hoje, -EMITIDOS * DIAS_ENTRE_EMISSOES - 10)
    const modelos = Object.entries(MODELOS).flatMap(([id, situacao]) => comVersoes(id, situacao, criadoEm))
    const cadastros = prepararCadastros(
      {
        empresas: acervo<Empresa>('empresas'),
        // Não há papel em nome de uma linha de planilha.
        colaboradores: acervo<Funcionario>('funcionarios').filter(({ empresaId }) => empresaId),
        escalas: acervo<Lotacao>('escalas'),
        postos: acervo<Posto>('postos'),
        clientes: acervo<Cliente>('clientes'),
        contratos: acervo<Contrato>('contratos'),
      },
      hoje,
    )
    // `modelos` mixes models with their versions, so the collection is checked as well as the
    // situation; otherwise versions could be drawn as if they were models. Candidates are worked
    // out once per model, not once per document.
    const publicados = modelos.flatMap(({ colecao, id, dados }) => {
      const modelo = dados as unknown as ModeloDeDocumento
      const alvos = colecao === 'modelos_documentos' && modelo.situacao === 'publicado'
      return alvos ? [{ id, modelo, candidatos: candidatosDoAlvo(modelo.alvo, cadastros) }] : []
    })
    const emitidos = Array.from({ length: EMITIDOS }, (_, i) => {
      const numero = i + 1
      // A seed of its own for each number keeps a document's draws independent of how many draws
      // the others made.
      const sorteio = criarSorteio(`documento-emitido-${numero}`)
      const { id: modeloId, modelo, candidatos } = sorteio.um(publicados)
      // Without candidates, as in a document about nobody, the target stays null with an empty
      // name.
      const alvo = candidatos.length ? sorteio.um(candidatos) : { id: null, nome: '' }
      // Spreads the documents from 300 days ago (i = 0) to 5 days ago (i = 59), so numbers and
      // dates rise together.
      const dia = somarDias(hoje, -(EMITIDOS - i) * DIAS_ENTRE_EMISSOES)
      const exemplos = valoresDeExemplo(modelo.campos)
      // The company is given only for models about nobody, which have no record to take it from;
      // the others find it through their target. Each answer also sends its `.extenso` key, empty
      // when there is no example for it.
      const { valores, empresaId } = valoresDoAlvo(modelo, alvo.id, cadastros, {
        empresaId: modelo.alvo === 'nenhum' ? (cadastros.empresas[0]?.id ?? null) : null,
        emissor: RH.nome,
        hojeISO: dia,
        respostas: Object.fromEntries(
          modelo.campos.flatMap(({ chave }) =>
            [chave, `${chave}.extenso`].map(campo => [campo, exemplos[campo] ?? '']),
          ),
        ),
      })
      // `modeloVersao` must match the number of versions `comVersoes` creates, now two.
      const pedido = {
        modeloId,
        modeloVersao: 2,
        empresaId,
        alvo: { id: alvo.id, nome: alvo.nome },
        valores,
        motivo: 'A pessoa traz o que falta na retirada do papel.',
      }
      const { nome = '', cnpj = '' } = cadastros.empresa.get(empresaId ?? '') ?? {}
      // The hour runs from 13 to 18 as `i % 6` goes from 0 to 5, so it always has two digits and
      // the timestamp stays valid.
      const emissao = {
        numero,
        emitidoEmISO: `${dia}T${13 + (i % 6)}:05:00.000Z`,
        emitidoPor: RH,
        empresa: nome ? { nome, cnpj } : null,
      }
      return documento('documentos_emitidos', {
        ...documentoDoPedido(modelo, pedido, emissao),
        id: `documento-emitido-${numero}`,
      })
    })
    // The counter must equal the highest number used above, so that numbering can carry on from it
    // without repeating one.
    return [...modelos, ...emitidos, documento('documentos_emitidos_numeracao', { id: 'atual', ultimo: EMITIDOS })]
  },
}
