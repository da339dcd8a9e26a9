/*
 * Lets a person check a spreadsheet of bens before any of it is imported. Its state is the
 * person's choices: which column feeds which field, what an unknown type means, the default posto
 * and what to do with repeats. From them analisarLinhas works out linhas, resumo and the open
 * questions again on each change. The summary, the questions and the table show that one result,
 * and the final button hands the same linhas to aoImportar, so what goes to the import is what was
 * on screen.
 */
import { unirNaLista } from '@nuvem/cliente/banco'
import { useMemo, useState } from 'react'
import { postosAtivos } from '@/cadastro/organizacao/situacaoDoPosto'
import { agruparPor } from '@/data/empresa/agruparPor'
import { setItem } from '@/data/gravacao/itens'
import { compararTexto } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import type { Posto } from '@/escalas/tipos'
import { useAuth } from '@/sessao/contexto'
import { temPapel } from '@/sessao/permissoes/ator'
import { acharTipoDoCatalogo } from '../../bens/fichaTecnica'
import { ordemDosSetores, rotulosDosSetores } from '../../bens/vocabulario'
import { dinheiroDoAlmox } from '../../itens/textosDoItem'
import { quantosPorExtenso } from '../../saldos/quantidades'
import type { Ativo, SetorDoBem } from '../../tipos'
import type { TiposDeBem } from '../bem/useTiposDeBem'
import { analisarLinhas, type LinhaDaImportacao, type OQueFazerComRepetidos } from './analisarLinhas'
import { CartaoDoResumo } from './CartaoDoResumo'
import { CAMPOS_DA_IMPORTACAO, type CampoDaImportacao, casarColunas } from './casarColunas'
import type { PlanilhaDeBens } from './lerPlanilhaDeBens'
import { TabelaDasLinhas } from './TabelaDasLinhas'

/** Os tipos que a empresa acrescentou não têm setor: vêm antes dos outros. */
function opcoesPorSetor({ nomes, catalogo }: TiposDeBem) {
  // A name without a setor still needs a group of its own: the optgroups below run only over
  // ordemDosSetores, and it would vanish from the list.
  const porSetor = agruparPor(nomes, nome => acharTipoDoCatalogo(nome, catalogo)?.setor ?? '')
  // A setor with no types gives undefined, which React draws as nothing.
  const opcoes = (setor: SetorDoBem | '') => porSetor.get(setor)?.map(nome => <option key={nome}>{nome}</option>)
  return (
    <>
      {opcoes('')}
      {ordemDosSetores.map(setor => (
        <optgroup key={setor} label={rotulosDosSetores[setor]}>
          {opcoes(setor)}
        </optgroup>
      ))}
    </>
  )
}

interface Props {
  planilha: PlanilhaDeBens
  tipos: TiposDeBem
  acervo: readonly Ativo[]
  postos: readonly Posto[]
  /**
   * Locks the two final buttons while the import runs; the other fields are not disabled by it.
   */
  importando: boolean
  /**
   * Gets the analysed linhas along with the choice about repeats that they were analysed with.
   */
  aoImportar: (linhas: readonly LinhaDaImportacao[], duplicata: OQueFazerComRepetidos) => void
  aoTrocarPlanilha: () => void
}

export function ConferirPlanilha({ planilha, tipos, acervo, postos, importando, aoImportar, aoTrocarPlanilha }: Props) {
  // While there is no ator, the button to register a new type stays out, just as for someone who
  // is not an Admin.
  const { ator } = useAuth()
  // The function form runs casarColunas only on mount. Another planilha given to the same mounted
  // component would keep the old columns, so the parent has to unmount it between one sheet and
  // the next.
  const [colunas, setColunas] = useState(() => casarColunas(planilha.colunas))
  // From the name in the sheet to the type chosen for it. A key exists only while there is an
  // answer.
  const [casamentoManual, setCasamento] = useState<Readonly<Record<string, string>>>({})
  const [destinoPadraoPostoId, setPostoPadrao] = useState('')
  // Starts on the cautious side: repeats stay out until the person says otherwise.
  const [duplicata, setDuplicata] = useState<OQueFazerComRepetidos>('pular')
  // One gravando serves all the questions, so while a type is being written the buttons of the
  // others are disabled too.
  const { gravar, gravando } = useGravacao()

  // The same elements serve the list of each question, and are rebuilt when tipos changes, not at
  // each answer.
  const opcoesDeTipo = useMemo(() => opcoesPorSetor(tipos), [tipos])
  // The analysis covers the whole sheet, so it runs again only when one of its inputs changes. A
  // value used in the call but left out of the dependencies would leave the table and the totals
  // showing an old answer.
  const { linhas, resumo, tiposNaoCasados } = useMemo(
    () =>
      analisarLinhas({
        linhas: planilha.linhas,
        numeros: planilha.numeros,
        colunas,
        tipos: tipos.nomes,
        tiposConsumo: tipos.consumo,
        acervo,
        postos: postosAtivos(postos),
        destinoPadraoPostoId,
        casamentoManual,
        duplicata,
      }),
    [planilha, colunas, tipos, acervo, postos, destinoPadraoPostoId, casamentoManual, duplicata],
  )
  // Os já respondidos continuam à vista, para quem escolheu errado.
  const perguntas = [
    ...tiposNaoCasados.map(({ tipo, linhas: quantas }) => ({
      tipo,
      rotulo: `${tipo} (${quantosPorExtenso(quantas, 'linha', 'linhas')})`,
    })),
    ...Object.keys(casamentoManual).map(tipo => ({ tipo, rotulo: tipo })),
  ].sort((a, b) => compararTexto(a.tipo, b.tipo))
  // Whatever is not to be created, for any reason: with 10 linhas and 7 in 'criar', 3 stay out.
  const recusadas = resumo.linhas - resumo.porSituacao.criar
  // Repeats within the sheet and repeats of what is already registered are counted apart; the hint
  // shows them as one number.
  const repetidas = resumo.porSituacao['duplicada-arquivo'] + resumo.porSituacao['duplicada-banco']

  // Uma coluna só traz um campo, e um campo vem de uma coluna só.
  const trocarCampo = (indice: number, campo: CampoDaImportacao | 'ignorar') =>
    setColunas(atuais =>
      atuais.map(coluna => {
        // A choice made by hand gets full confianca, whatever casarColunas had thought of the
        // column.
        if (coluna.indice === indice) return { ...coluna, campo, confianca: 1 }
        // The column that had the field lets go of it: if column 2 feeds a field and the person
        // picks it for column 5, column 5 takes it and column 2 goes to 'ignorar'. Choosing
        // 'ignorar' takes no field from the others.
        return coluna.campo === campo ? { ...coluna, campo: 'ignorar', confianca: 0 } : coluna
      }),
    )
  // Takes the old answer out before placing the new one. Clearing the choice removes the key
  // altogether, because perguntas lists a question for each key and a blank one left behind would
  // still be listed as answered.
  const responder = (tipo: string, escolhido: string) =>
    setCasamento(({ [tipo]: _, ...outros }) => (escolhido ? { ...outros, [tipo]: escolhido } : outros))
  // The button for this appears only to an Admin and while the type has no answer. casamentoManual
  // is not touched, so the question stays open until a new tipos prop reaches the analysis, and
  // does not close just because the write ended.
  const cadastrarTipo = (tipo: string) =>
    gravar(async () => {
      await setItem('config', 'patrimonio', { tipos: unirNaLista(tipo) })
      return `"${tipo}" agora é um tipo de equipamento.`
    }, 'cadastrar o tipo')

  return (
    <>
      <div className="grid grid-cols-2 gap-3 lg:grid-cols-4">
        <CartaoDoResumo
          destaque
          tom={resumo.fichas ? 'verde' : 'neutro'}
          valor={resumo.fichas}
          titulo={resumo.fichas === 1 ? 'bem a cadastrar' : 'bens a cadastrar'}
          nota={resumo.valorTotalCentavos > 0 && dinheiroDoAlmox(resumo.valorTotalCentavos)}
        />
        <CartaoDoResumo valor={recusadas} titulo={recusadas === 1 ? 'linha fica de fora' : 'linhas ficam de fora'} />
        <CartaoDoResumo valor={resumo.aoAlmoxarifado} titulo="entram no almoxarifado" />
        <CartaoDoResumo
          valor={resumo.semComoDeduplicar}
          titulo="sem série nem IMEI"
          nota="Numa planilha diferente, se repetiriam."
        />
      </div>

      {perguntas.length > 0 && (
        <SecaoDaPagina>
          <h3 className="font-semibold text-slate-900">O que são estes equipamentos?</h3>
          <p className="mt-0.5 mb-4 text-sm text-slate-600">
            A planilha usa nomes que não estão entre os tipos cadastrados. Sem uma resposta, as linhas ficam de fora.
          </p>
          <div className="flex flex-col gap-3">
            {perguntas.map(({ tipo, rotulo }) => (
              <div key={tipo} className="flex flex-wrap items-end gap-3">
                <CampoForm label={rotulo} className="w-full sm:w-80">
                  <Selecao
                    buscar
                    value={casamentoManual[tipo] ?? ''}
                    vazio="Escolha o tipo…"
                    aoEscolher={escolhido => responder(tipo, escolhido)}
                  >
                    {opcoesDeTipo}
                  </Selecao>
                </CampoForm>
                {!casamentoManual[tipo] && ator && temPapel(ator, 'Admin') && (
                  <Botao variante="secundario" disabled={gravando} onClick={() => cadastrarTipo(tipo)}>
                    Cadastrar como tipo novo
                  </Botao>
                )}
              </div>
            ))}
          </div>
        </SecaoDaPagina>
      )}

      <SecaoDaPagina>
        <GradeDoFormulario>
          <CampoForm label="Quem não diz o posto entra em">
            <Selecao
              buscar
              ordenar
              value={destinoPadraoPostoId}
              vazio="Almoxarifado"
              opcoes={postosAtivos(postos)}
              aoEscolher={setPostoPadrao}
            />
          </CampoForm>
          <CampoForm label="O que se repete" hint={repetidas > 0 && quantosPorExtenso(repetidas, 'linha', 'linhas')}>
            <Selecao
              value={duplicata}
              opcoes={{ pular: 'Deixar de fora', criar: 'Cadastrar mesmo assim' }}
              aoEscolher={setDuplicata}
            />
          </CampoForm>
        </GradeDoFormulario>
        <details className="mt-4 text-sm">
          <summary className="alvo flex cursor-pointer items-center font-medium text-marca-700">
            Conferir as colunas ({colunas.filter(({ campo }) => campo !== 'ignorar').length} de {colunas.length} em uso)
          </summary>
          <GradeDoFormulario className="mt-3">
            {colunas.map(({ indice, cabecalho, campo, amostras }) => (
              <CampoForm key={indice} label={cabecalho} hint={amostras.join(' · ') || 'Coluna vazia'}>
                <Selecao
                  value={campo}
                  opcoes={{ ignorar: 'Não importar', ...CAMPOS_DA_IMPORTACAO }}
                  aoEscolher={novo => trocarCampo(indice, novo)}
                />
              </CampoForm>
            ))}
          </GradeDoFormulario>
        </details>
      </SecaoDaPagina>

      <TabelaDasLinhas linhas={linhas} />
      {!resumo.fichas && <Aviso gravidade="atencao">Nenhuma linha pode ser cadastrada como está.</Aviso>}
      <div className="flex flex-wrap justify-end gap-2">
        <Botao variante="secundario" disabled={importando} onClick={aoTrocarPlanilha}>
          Escolher outra planilha
        </Botao>
        <Botao disabled={importando || !resumo.fichas} onClick={() => aoImportar(linhas, duplicata)}>
          {importando ? 'Cadastrando…' : `Cadastrar ${quantosPorExtenso(resumo.fichas, 'bem', 'bens')}`}
        </Botao>
      </div>
    </>
  )
}
