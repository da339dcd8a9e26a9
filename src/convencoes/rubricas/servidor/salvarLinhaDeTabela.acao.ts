/*
 * Creates or edits one rubric by hand. Inside the transaction it checks that the code exists or is
 * free, merges the edit with the stored row, validates the result, stores it with the dates of the
 * change, and only then settles the verba. A refusal at any of these points throws before the
 * table is written, so nothing is half saved. rascunharDepoisDeSalvar runs after the transaction,
 * and its result is added to the answer.
 */
import type { ComDatasDoServidor } from '@nuvem/comum/anteriores'
import { z } from 'zod'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { ehMes, type Mes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { juntarEdicao } from '@/data/servidor/juntarEdicao'
import { umId } from '@/data/servidor/umId'
import { abriuOutraLinha } from '@/esocial/rubricas/servidor/lerRubrica'
import { rascunharDepoisDeSalvar } from '@/esocial/rubricas/servidor/rascunharDepoisDeSalvar'
import { diferencasDoConteudo } from '../importar/compararImportacao'
import { recusaDaLigacao } from '../ligacoes/moverVerba'
import type { RubricaDaEmpresa } from '../rubricaDaEmpresa'
import { identificadorDaTabela, validarRubrica } from '../tabela/validarRubrica'
import { camposDaRubrica, comOutroConteudo, texto } from './conteudo'
import { naTabelaDaEmpresa } from './tabelaDaEmpresa'

/** Os meses de antes do "Vale a partir de" continuam com a rubrica que tinham. */
function datasDaMudanca(guardada: RubricaDaEmpresa, iniValid: Mes, outroConteudo: boolean): ComDatasDoServidor<object> {
  const valeDesde = `${iniValid}-01`
  const adiou = !!guardada.iniValid && iniValid > guardada.iniValid
  // An empty object carries no date, so the edit also corrects earlier months; here only a
  // postponed start gets one.
  if (!abriuOutraLinha(guardada)) return adiou ? { valeDesde } : {}
  // A que já começou, adiada com outro conteúdo, é mais uma mudança; a que o governo aceitou fica nos meses em que a tem.
  const eOutra = adiou && outroConteudo && guardada.iniValid <= hoje().slice(0, 7)
  // Take a row valid from 2026-01 and postponed to 2026-04, with today in 2026-03. If the content
  // also changed, only valeDesde 2026-04-01 is returned; if it did not and the government has not
  // accepted the row, valiaDesde 2026-01-01 goes along with it.
  if (eOutra || guardada.noGoverno === 'aceita') return { valeDesde }
  return { valeDesde, valiaDesde: `${guardada.iniValid}-01` }
}

export default acaoDoEsocial({
  entrada: z.object({
    empresaId: umId,
    nova: z.boolean().optional(),
    linha: z.object({
      tipo: z.literal('rubrica'),
      codigo: texto,
      iniValid: texto,
      fimValid: z.string().refine(ehMes).nullish(),
      dados: camposDaRubrica,
    }),
    /** A rubrica como a pessoa a abriu. */
    aoAbrir: camposDaRubrica.extend({ iniValid: texto }).optional(),
  }),
  executar: ({ empresaId, nova, aoAbrir, linha: { fimValid = null, ...pedida } }, contexto) =>
    naTabelaDaEmpresa(contexto, empresaId, tabela => {
      const codigo = pedida.codigo.trim()
      const guardada = tabela.comOCodigo(codigo)
      if (nova && guardada) throw new RecusaDoEsocial(`O código ${codigo} já é da rubrica "${guardada.dados.dscRubr}".`)
      if (!nova && !guardada) throw new RecusaDoEsocial(`A rubrica ${codigo} não está mais na tabela.`)
      // Three versions go in: as the person opened it, as requested and as stored now. For a new
      // code the first is undefined and the last is built from an empty object.
      const { iniValid, ...campos } = juntarEdicao(
        guardada && aoAbrir,
        { ...pedida.dados, iniValid: pedida.iniValid },
        { ...camposDaRubrica.parse(guardada?.dados ?? {}), iniValid: guardada?.iniValid ?? '' },
      )
      // Ending in the starting month is allowed: 2026-03 to 2026-03 passes, 2026-03 to 2026-02
      // does not.
      if (fimValid && fimValid < iniValid) throw new RecusaDoEsocial('A validade termina antes de começar.')

      const ideTabRubr = guardada?.dados.ideTabRubr || identificadorDaTabela(tabela.empresa, tabela.linhas)
      // The leniency about a missing nature is requested only for a stored row that already lacks
      // one.
      const aceitarSemNatureza = guardada && !guardada.dados.natRubr
      const validada = validarRubrica({ ...campos, codRubr: codigo }, { iniValid, ideTabRubr, aceitarSemNatureza })
      if (!validada.ok) throw new RecusaDoEsocial(validada.motivos.join(' '))

      // The verba is kept out of the content so that it changes only through the steps below,
      // which also take it from its previous rubric.
      const dados = { ...validada.dados, verba: null }
      // Changing the start or end of an accepted row marks it alterada_depois. A missing fimValid
      // is treated as null, so it does not count as a change.
      const outraValidade =
        guardada?.noGoverno === 'aceita' && (guardada.iniValid !== iniValid || (guardada.fimValid ?? null) !== fimValid)
      const linha = guardada
        ? tabela.guardar(
            {
              ...comOutroConteudo(guardada, dados),
              iniValid,
              fimValid,
              ...(outraValidade && { noGoverno: 'alterada_depois' }),
            },
            datasDaMudanca(guardada, iniValid, diferencasDoConteudo(guardada.dados, dados).length > 0),
          )
        : tabela.criar({ iniValid, fimValid, dados, origemDaLinha: { tipo: 'manual' } })

      const deAntes = linha.dados.verba
      // A request that leaves verba undefined keeps the current link; an empty one removes it.
      const verba = pedida.dados.verba === undefined ? deAntes : validada.dados.verba
      const recusa = verba && recusaDaLigacao(linha, verba)
      if (recusa) throw new RecusaDoEsocial(recusa)
      if (verba === deAntes) return { verbaTiradaDe: null }
      if (!verba) {
        tabela.devolverAoSistema(deAntes!, contexto.ator)
        return { verbaTiradaDe: null }
      }
      tabela.decidir(verba, codigo, contexto.ator)
      return { verbaTiradaDe: tabela.moverVerba(verba, linha) }
    }).then(async salva => ({
      ...salva,
      ...(await rascunharDepoisDeSalvar(contexto, empresaId, pedida.codigo.trim())),
    })),
})
