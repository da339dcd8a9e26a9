/*
 * Lists what still keeps a company's tables from going to the government, by rehearsing them. The
 * assemblers that produce the real events run here with a rehearsal context, and only their
 * pendencies are kept. Checks that no single event covers are added: the state of the rubricas
 * table, and whether tax regime and classification agree. Everything is then merged and put in
 * order by pendenciasEmOrdem.
 */
import { NOMES_DOS_REGIMES } from '@/cadastro/empresas/encargos'
import { ColetorDePendencias, type PendenciaDoEvento, pendenciasEmOrdem } from '@/cadastro/esocial/pendencia'
import type { Empresa } from '@/cadastro/tipos'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { pluralizar } from '@/data/texto/basico'
import { pendenciasDoEmpregador } from '../admissao/pendenciasDaAdmissao'
import { contextoDeEnsaio } from '../montagem/contexto'
import { localDaCorrecao } from '../montagem/local'
import { pendenciasDaMontagem } from '../montagem/resultado'
import { conferirRubrica } from '../rubricas/conferirRubrica'
import { entradaDoEmpregador, montarS1000 } from './empregador'
import { entradaDoEstabelecimento, montarS1005 } from './estabelecimento'
import { DO_SIMPLES, entradaDaLotacao, type LinhaDeTabelaDoEsocial, lotacoesDaEmpresa, montarS1020 } from './lotacao'

const NAS_RUBRICAS = localDaCorrecao.central('rubricas')

/**
 * Splits the active rubricas by whether they have a natureza. With 10 active and 3 lacking it, one
 * warning counts the 3, while the detailed check and the count of unconfirmed ones cover the other
 * 7.
 */
function pendenciasDasRubricas(empresaId: string, linhas: readonly LinhaDeTabelaDoEsocial[]): PendenciaDoEvento[] {
  const coletor = new ColetorDePendencias({ empresaId })
  const ativas = linhas
    .filter((linha): linha is RubricaDaEmpresa => linha.tipo === 'rubrica')
    .filter(linha => linha.empresaId === empresaId && !linha.desativada)
  // An empty table blocks; the counts below are then zero and add nothing.
  if (!ativas.length)
    coletor.impede(
      'rubrica.tabela',
      'A tabela de rubricas desta empresa ainda não foi montada — na aba Rubricas, toque em "Montar a partir do padrão" ou importe a tabela do sistema anterior.',
      NAS_RUBRICAS,
    )
  // A natureza made only of spaces counts as missing.
  const comNatureza = ativas.filter(({ dados }) => dados.natRubr?.trim())
  for (const { dados } of comNatureza) conferirRubrica(coletor, dados)

  const semNatureza = ativas.length - comNatureza.length
  if (semNatureza)
    coletor.atencao(
      'rubrica.semNatureza',
      `${pluralizar(semNatureza, 'rubrica está', 'rubricas estão')} sem natureza (Tabela 03): ${semNatureza > 1 ? 'ficam pendentes' : 'fica pendente'} — não vão ao governo nem se conferem até alguém escolher a natureza. Na aba Rubricas, filtro "Sem natureza", há sugestão pelo nome e edição em lote.`,
      localDaCorrecao.central('rubricas_sem_natureza'),
    )
  const porConferir = comNatureza.filter(({ conferidaEm }) => !conferidaEm).length
  if (porConferir)
    coletor.atencao(
      'rubrica.conferir',
      `${pluralizar(porConferir, 'rubrica ainda não foi conferida', 'rubricas ainda não foram conferidas')} pelo contador (natureza e incidências) — a produção não liga sem isso. Marque a conferência na aba Rubricas.`,
      NAS_RUBRICAS,
    )
  return coletor.lista
}

/** Muda-se de regime em janeiro, e a classificação que o governo tem continua a valer até alguém a trocar. */
function pendenciasDoRegime({ id, regimeTributario, esocial }: Empresa): PendenciaDoEvento[] {
  const classTrib = esocial?.classTrib?.trim()
  if (!regimeTributario || !classTrib) return []
  const pelaClassificacao = DO_SIMPLES.includes(classTrib)
  // Warns only when the two sides disagree: "01" with the simples regime is silent, "99" with
  // simples is not. If either value is missing, the function has already returned.
  if (pelaClassificacao === (regimeTributario === 'simples')) return []
  const coletor = new ColetorDePendencias({ empresaId: id })
  coletor.atencao(
    'empresa.classTrib.regime',
    `A classificação tributária (${classTrib}) ${pelaClassificacao ? 'é' : 'não é'} do Simples, e o regime tributário da empresa é ${NOMES_DOS_REGIMES[regimeTributario]}: confirme com o contador.`,
    localDaCorrecao.empresa(id, 'classTrib'),
  )
  return coletor.lista
}

/** O que falta para as tabelas da empresa irem ao governo: cada uma é montada em ensaio. */
export function pendenciasDaEmpresaNoEsocial(
  empresa: Empresa | null | undefined,
  linhas: readonly LinhaDeTabelaDoEsocial[],
  dia: Dia = hoje(),
): PendenciaDoEvento[] {
  const coletor = new ColetorDePendencias({ empresaId: empresa?.id })
  const contexto = contextoDeEnsaio(empresa, dia)
  // Only blocking items are carried over. Without a company the field name is replaced by
  // "ausente" in the key.
  for (const { campo, gravidade, oQueFalta } of pendenciasDoEmpregador(empresa).pendencias)
    if (gravidade === 'impede')
      coletor.impede(
        `empresa.${empresa ? campo : 'ausente'}`,
        oQueFalta,
        localDaCorrecao.empresa(empresa?.id, empresa && campo),
      )
  // Without a company or a rehearsal context no table can be assembled, so the employer pendencies
  // go back alone.
  if (!empresa || !contexto) return coletor.lista

  const empregador = entradaDoEmpregador(empresa)
  // Only the S-1000 rehearsal receives this operation; S-1005 and S-1020 use the context as it
  // came.
  const operacaoDeTabela = empregador?.jaNoGoverno ? 'alteracao' : 'inclusao'
  // When entradaDoEmpregador gives nothing, S-1000 is skipped but the establishment and the
  // lotações are still rehearsed.
  return pendenciasEmOrdem([
    ...pendenciasDoRegime(empresa),
    ...(empregador ? pendenciasDaMontagem(montarS1000(empregador, { ...contexto, operacaoDeTabela })) : []),
    ...pendenciasDaMontagem(montarS1005(entradaDoEstabelecimento(empresa), contexto)),
    ...pendenciasDasRubricas(empresa.id, linhas),
    ...lotacoesDaEmpresa(empresa, linhas).flatMap(lotacao =>
      pendenciasDaMontagem(montarS1020(entradaDaLotacao(lotacao, empresa), contexto)),
    ),
  ])
}
