/*
 * Switches the eSocial environment of a company, with the checks and the writing inside one naMesa
 * call. Permission comes first, then the case of nothing to change, then the reason, and last the
 * demands that only production makes. If all pass, it writes the company's config document and
 * leaves a note in the trail.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { z } from 'zod'
import { nomeDoAmbiente } from '@/cadastro/esocial/ambiente'
import { ColetorDePendencias, RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { MINIMO_DO_MOTIVO } from '@/cadastro/esocial/situacoes'
import type { Empresa } from '@/cadastro/tipos'
import { type RubricaDaEmpresa, soRubricas } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { umId } from '@/data/servidor/umId'
import { pluralizar, soDigitos } from '@/data/texto/basico'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import { type MesaDoEsocial, naMesa } from '../../eventos/servidor/mesa'
import { localDaCorrecao } from '../../montagem/local'
import type { LoteEsocial } from '../../tipos'
import { podeTrocarOAmbiente, trocaPedeMotivo } from '../troca'

/**
 * A wrong CNPJ stops at once, while the two other demands are gathered, so the person sees in one
 * go all that is missing. A company whose CNPJ has no digits is refused too, or an empty
 * confirmation would match it.
 */
async function conferirAProducao(mesa: MesaDoEsocial, { id, cnpj }: Empresa, confirmacao: string): Promise<void> {
  // Como na janela: o teclado numérico do telefone não tem as letras de um CNPJ alfanumérico.
  if (!soDigitos(cnpj) || soDigitos(confirmacao) !== soDigitos(cnpj))
    throw new RecusaDoEsocial('O CNPJ digitado não é o desta empresa.')
  const coletor = new ColetorDePendencias({ empresaId: id })
  const testes = await mesa.buscar<LoteEsocial>(
    COLECOES_DO_ESOCIAL.lotes,
    ['empresaId', '==', id],
    ['situacao', '==', 'processado'],
    ['ambiente', '==', 'restrita'],
  )
  if (!testes.length)
    coletor.impede(
      'producao.teste',
      'Nenhum lote desta empresa foi processado na produção restrita.',
      localDaCorrecao.central('ambiente'),
    )
  const linhas = await mesa.buscar<RubricaDaEmpresa>(COLECOES_DO_ESOCIAL.tabelas, ['empresaId', '==', id])
  // Sem natureza a rubrica não vai ao governo, e por isso não se confere.
  const rubricas = soRubricas(linhas).filter(({ desativada, dados }) => !desativada && dados.natRubr?.trim())
  const porConferir = rubricas.filter(({ conferidaEm }) => !conferidaEm).length
  // With 12 rubricas and 3 unchecked, the message counts the 3; with no rubrica at all, it says
  // the table has not been built.
  if (!rubricas.length || porConferir)
    coletor.impede(
      'producao.rubricas',
      porConferir
        ? `${pluralizar(porConferir, 'rubrica ainda não foi conferida', 'rubricas ainda não foram conferidas')} pelo contador.`
        : 'A tabela de rubricas ainda não foi montada nem conferida pelo contador.',
      localDaCorrecao.central('rubricas'),
    )
  if (coletor.impedido) throw new RecusaDoEsocial('A produção ainda não pode ser ligada.', coletor.lista)
}

export default acaoDoEsocial({
  entrada: z.object({
    empresaId: umId,
    ambiente: z.enum(['falso', 'restrita', 'producao']),
    motivo: z.string().trim().max(1_000).default(''),
    confirmacao: z.string().max(40).default(''),
  }),
  executar: ({ empresaId, ambiente, motivo, confirmacao }, contexto) =>
    naMesa(contexto, async mesa => {
      const empresa = await mesa.empresa(empresaId)
      const atual = await mesa.ambiente(empresaId)
      if (!podeTrocarOAmbiente(contexto.ator, atual, ambiente))
        throw new ErroDaNuvem('permission-denied', 'Só o Admin liga a produção do eSocial, ou sai dela.')
      // Choosing the environment already in use ends here, with no reason asked, nothing written
      // and no note.
      if (atual === ambiente) return { ambiente }
      // The input was trimmed on entry, so spaces around the reason do not count towards the
      // minimum.
      if (trocaPedeMotivo(atual, ambiente) && motivo.length < MINIMO_DO_MOTIVO)
        throw new RecusaDoEsocial(`Escreva o motivo da troca, com pelo menos ${MINIMO_DO_MOTIVO} letras.`)
      if (ambiente === 'producao') await conferirAProducao(mesa, empresa, confirmacao)

      const config = await mesa.ler(COLECOES_DO_ESOCIAL.config, empresaId)
      // The config has the company id as its own, so there is one per company, created on the
      // first switch and updated afterwards.
      mesa.t[config ? 'atualizar' : 'criar'](`${mesa.raiz}/${COLECOES_DO_ESOCIAL.config}/${empresaId}`, { ambiente })
      const troca = `${nomeDoAmbiente(atual)} → ${nomeDoAmbiente(ambiente)}`
      // The reason goes after a colon and a space, the mark by which lerTextoDaTrilha separates it
      // again.
      mesa.anotar('ambiente', empresaId, motivo ? `${troca}: ${motivo}` : troca)
      return { ambiente }
    }),
})
