/*
 * Draws the window that imports a table of rubricas: choose a file, set the options and columns,
 * look over each row, then import. State and requests live in useImportacao; this code shows its
 * results and binds its functions to the controls. A change to the file, options, columns or a row
 * goes back through the hook, which works out the plano again. Rows are known by position, which
 * must mean the same row in plano.itens and lido.linhas.
 */
import type { Empresa } from '@/cadastro/tipos'
import type { ColunasDasRubricas } from '@/convencoes/rubricas/importar/lerPlanilhaDeRubricas'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { proximaCompetencia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Janela } from '@/data/ui/janelas/Janela'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { ESTADOS_DA_PREVIA, LinhaDaPrevia } from './LinhaDaPrevia'
import { COLUNAS_DA_PLANILHA, EXTENSOES, type PlanilhaDeRubricas } from './lerArquivoDeRubricas'
import { useImportacao } from './useImportacao'

/**
 * COLUNAS_DA_PLANILHA is in matching order, so it is reversed for display, which puts Nome and
 * Código first; toReversed makes a copy and leaves the shared constant as it was. The choices are
 * column positions as text: "0" is a non-empty string, so the first column can be chosen, while
 * the empty choice is stored as null.
 */
const Colunas = ({
  cabecalhos,
  colunas,
  trocar,
}: PlanilhaDeRubricas & { trocar: (colunas: ColunasDasRubricas) => void }) => (
  <div className="grid grid-cols-2 gap-3 sm:grid-cols-4">
    {COLUNAS_DA_PLANILHA.toReversed().map(([campo, rotulo]) => (
      <CampoForm key={campo} label={`Coluna: ${rotulo}`}>
        <Selecao
          value={colunas[campo] ?? ''}
          aoEscolher={valor => trocar({ ...colunas, [campo]: valor ? Number(valor) : null })}
          vazio="—"
          opcoes={[...cabecalhos.entries()].map(([lugar, nome]) => ({ id: String(lugar), nome }))}
        />
      </CampoForm>
    ))}
  </div>
)

export function JanelaDeImportar({
  empresa,
  tabela,
  aoFechar,
}: {
  empresa: Empresa
  /**
   * The rubricas the empresa already has, against which the file is compared.
   */
  tabela: readonly RubricaDaEmpresa[]
  aoFechar: () => void
}) {
  const { lido, plano, opcoes, setOpcoes, ocupado, erro, resumo, ...importacao } = useImportacao(empresa, tabela)
  // Ties a checkbox to one of the two yes-or-no opcoes; the spread keeps the other options when
  // one changes.
  const marca = (opcao: 'atualizarExistentes' | 'trazerSemNatureza') => ({
    checked: opcoes[opcao],
    aoMudar: (marcada: boolean) => setOpcoes({ ...opcoes, [opcao]: marcada }),
  })
  // Follows the key order of ESTADOS_DA_PREVIA and leaves out states with no rows, since flatMap
  // drops an empty array. With entra 12, pendente 0 and conflito 1, the line reads "Entra: 12 ·
  // Conflito: 1".
  const contagem = Object.entries(ESTADOS_DA_PREVIA).flatMap(([estado, [rotulo]]) => {
    const quantas = plano?.contagem[estado as keyof typeof ESTADOS_DA_PREVIA]
    return quantas ? `${rotulo}: ${quantas}` : []
  })
  // The start month may go up to the one after the current: on 14 March 2025 the limit is 2025-04.
  // A reading or sending error takes precedence over the one from the plano. The column choices
  // appear just for spreadsheets, as the other readers return no planilha. Each row receives its
  // fields from lido.linhas, where the corrections are kept, and the comparison result from
  // plano.itens.
  return (
    <Janela
      open
      size="xl"
      title="Importar a tabela de rubricas"
      subtitulo={empresa.nome}
      aoFechar={aoFechar}
      sair="Fechar"
      principal={{
        rotulo: 'Importar',
        fazendo: 'Um instante…',
        gravando: ocupado,
        disabled: !importacao.haOQueImportar,
        aoClicar: importacao.importar,
      }}
    >
      <div className="flex flex-col gap-3">
        <GradeDoFormulario>
          <CampoForm label="Arquivo" hint="Planilha, XML do S-1010 ou arquivo de eventos (.cds).">
            <CampoTexto
              type="file"
              accept={EXTENSOES}
              disabled={ocupado}
              onChange={({ target }) => importacao.escolher(target.files?.[0])}
            />
          </CampoForm>
          <CampoForm label="As novas valem a partir de">
            <CampoMes
              ate={proximaCompetencia(hoje().slice(0, 7))}
              valor={opcoes.iniValid}
              aoMudar={iniValid => setOpcoes({ ...opcoes, iniValid })}
            />
          </CampoForm>
          <LinhaDeMarcar {...marca('atualizarExistentes')}>Atualizar as que já existem</LinhaDeMarcar>
          <LinhaDeMarcar {...marca('trazerSemNatureza')}>Trazer as que estão sem natureza</LinhaDeMarcar>
        </GradeDoFormulario>
        {(erro || plano?.erro) && (
          <Aviso gravidade="impede" papel="alert">
            {erro || plano?.erro}
          </Aviso>
        )}
        {resumo && <Aviso gravidade="info">{resumo}</Aviso>}
        {lido?.avisos.map(aviso => (
          <Aviso key={aviso} gravidade="info">
            {aviso}
          </Aviso>
        ))}
        {lido?.planilha && <Colunas {...lido.planilha} trocar={importacao.trocarColunas} />}
        {lido && plano && (
          <>
            <p className="text-sm font-medium text-slate-900">{contagem.join(' · ')}</p>
            <ListaLonga itens={[...plano.itens.entries()]} idDe={([lugar]) => String(lugar)} alturaDoItem={96}>
              {([lugar, item]) => (
                <LinhaDaPrevia
                  item={item}
                  campos={lido.linhas[lugar]!.dados}
                  daSugestao={importacao.daSugestao(lugar)}
                  referencias={importacao.referencias}
                  avisosDoArquivo={lido.avisos}
                  corrigir={(mudanca, pelaSugestao) => importacao.corrigir(lugar, mudanca, pelaSugestao)}
                />
              )}
            </ListaLonga>
          </>
        )}
      </div>
    </Janela>
  )
}
