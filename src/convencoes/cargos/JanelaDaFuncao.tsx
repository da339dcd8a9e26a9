/*
 * Edits one job function: its union category, whether it is a differentiated one, and the
 * companies where another category applies. The stored state is derived from `tela`, copied into a
 * draft by `useRascunho`, changed by controlled fields and sent to `gravarFuncao` on saving.
 * `PorEmpresa` keeps no state of its own and reports each change to the window, which owns the
 * draft.
 */
import { acharCargo, nomesDoCargo } from '@/cadastro/cargos'
import { pessoasAtivasNoCargoDaEmpresa } from '@/cadastro/cargos/categoriasDosCargos'
import { agoraEmISO } from '@/data/calendario/fuso'
import { juntarOuRecusar } from '@/data/gravacao/mudancasDaEdicao'
import { comInicialMaiuscula, pluralizar } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import {
  BotaoAdicionar,
  BotaoRemover,
  CartaoDeLinha,
  LinhaDeMarcar,
  NotaDoFormulario,
} from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, LARGURA_ESTREITA, SubsecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Janela } from '@/data/ui/janelas/Janela'
import { usuarioAtual } from '@/sessao/atual'
import { regrasNaData } from '../regua/chaves'
import { funcaoPeloNome } from '../regua/enquadrarPessoa'
import type { Cadastros } from '../sindicatos/cadastros'
import type { TelaDosSindicatos } from '../sindicatos/useTelaDosSindicatos'
import { CampoDeCategoria } from './CampoDeCategoria'
import type { LinhaPorEmpresa } from './categoriaPorEmpresa'
import { explicarCategoriaDoCargo } from './explicarCategoria'
import { type FuncaoEditada, gravarFuncao } from './gravarFuncao'

interface Props {
  tela: TelaDosSindicatos
  cargo: string
  aoFechar: () => void
}

export function JanelaDaFuncao({ tela, cargo, aoFechar }: Props) {
  const { gravar, gravando } = useGravacao()
  // Nothing is found for a job that appears only in people's records. The window still opens, with
  // just the category field and a note.
  const funcao = acharCargo(tela.config.cargos, cargo)
  const { nome, origem, porque, divergencia } = explicarCategoriaDoCargo(tela.config, cargo)
  // A function and not a value, because it is needed twice: to start the draft, and at saving time
  // to obtain the stored state as it stands then. The category is filled in only when the function
  // or an earlier answer states it. A job whose category is merely guessed from its name starts
  // blank, so the guess is not saved as if someone had chosen it.
  const guardada = (): Required<FuncaoEditada> => ({
    categoria: ((origem === 'funcao' || origem === 'resposta') && nome) || '',
    diferenciada: funcao?.categoriaDiferenciada === true,
    porEmpresa: Object.entries(funcao?.categoriaPorEmpresa ?? {}).map(([empresaId, categoria]) => ({
      empresaId,
      categoria,
    })),
  })
  const { form, mudar, salvo } = useRascunho(guardada)

  async function salvar() {
    const { uid = '', nome: porNome = '' } = usuarioAtual() ?? {}
    // An untouched category is passed as undefined, which keeps it apart from one deliberately
    // cleared to an empty text. When the function and the answer disagree it is sent even if
    // untouched, since saving is what brings the two into line.
    const categoria = divergencia || form.categoria.trim() !== salvo.categoria ? form.categoria : undefined
    const quem = { por: uid, porNome, em: agoraEmISO() }
    const fazer = async () => {
      // Reconciles three versions: what the draft started from, what the form says and what is
      // stored now. `categoria` is spread last so that the choice made above replaces the merged
      // one. This runs inside the function given to `gravar`, so a failure here is handled like a
      // failed write.
      const editada = { ...juntarOuRecusar(salvo, form, guardada()), categoria }
      return gravarFuncao(tela, cargo, editada, tela.pessoas, quem)
    }
    // The window closes only after a successful save; otherwise it stays open with the draft
    // intact.
    if (await gravar(fazer, 'gravar a função')) aoFechar()
  }

  // The checkbox and the list per company need a registered function to be stored on, so without
  // one a note takes their place.
  return (
    <Janela
      open
      aoFechar={aoFechar}
      title={cargo}
      subtitulo="Função"
      size="lg"
      principal={{ rotulo: 'Salvar', gravando, aoClicar: salvar }}
    >
      <div className="flex flex-col gap-4">
        <CampoDeCategoria
          label="Categoria sindical"
          hint={`${comInicialMaiuscula(porque)}.`}
          value={form.categoria}
          aoMudar={categoria => mudar({ ...form, categoria })}
        />
        {divergencia && (
          <NotaDoFormulario tom="atencao">
            A função diz {divergencia.funcao}, mas o vale de hoje segue {divergencia.resposta}. Salvar uma categoria da
            lista grava nos dois lugares.
          </NotaDoFormulario>
        )}
        {funcao ? (
          <>
            <LinhaDeMarcar
              checked={form.diferenciada}
              aoMudar={diferenciada => mudar({ ...form, diferenciada })}
              detalhe="Sem a convenção dela anexada à empresa, vale a da atividade preponderante."
            >
              Categoria diferenciada
            </LinhaDeMarcar>
            <PorEmpresa
              cadastros={tela}
              cargo={cargo}
              linhas={form.porEmpresa}
              aoMudar={porEmpresa => mudar({ ...form, porEmpresa })}
            />
          </>
        ) : (
          <NotaDoFormulario>
            Este cargo só aparece nas fichas. Cadastrado em Cargos, Setores & Grupos, pode ter categoria própria ou por
            empresa.
          </NotaDoFormulario>
        )}
      </div>
    </Janela>
  )
}

interface PropsPorEmpresa {
  cadastros: Cadastros
  cargo: string
  linhas: LinhaPorEmpresa[]
  aoMudar: (linhas: LinhaPorEmpresa[]) => void
}

/**
 * Every edit builds a new array with `toSpliced`, `with` or a spread and passes it up. The array
 * received is never mutated, because it is part of the parent's draft.
 */
function PorEmpresa({ cadastros: { config, empresas, pessoas, hoje }, cargo, linhas, aoMudar }: PropsPorEmpresa) {
  // Read from the rules in force today. It only decides whether the warning is shown: the lines
  // can be edited before the rule is switched on.
  const vale = regrasNaData(config, hoje).valeCategoriaPorEmpresa
  // Collects the names the job goes by, so the count of active people on each card includes
  // records that use another of them.
  const nomes = nomesDoCargo(funcaoPeloNome(config.cargos), cargo)
  // Cards are keyed by position because the company cannot identify a line while it is edited: a
  // new one starts with an empty id, and two lines may briefly name the same company.
  return (
    <SubsecaoDoFormulario
      titulo="Outra categoria em alguma empresa"
      descricao={vale ? undefined : 'Só passa a valer com a categoria por empresa ligada (aba Pessoas).'}
    >
      {linhas.map((linha, i) => (
        <CartaoDeLinha
          key={i}
          titulo={pluralizar(
            pessoasAtivasNoCargoDaEmpresa(pessoas, nomes, linha.empresaId, hoje),
            'pessoa ativa',
            'pessoas ativas',
          )}
          acoes={<BotaoRemover onClick={() => aoMudar(linhas.toSpliced(i, 1))} />}
        >
          <GradeDoFormulario minimo={LARGURA_ESTREITA}>
            <CampoForm label="Empresa">
              <Selecao
                value={linha.empresaId}
                aoEscolher={empresaId => aoMudar(linhas.with(i, { ...linha, empresaId }))}
                vazio="Escolha…"
                opcoes={empresas}
              />
            </CampoForm>
            <CampoDeCategoria
              label="Categoria nesta empresa"
              value={linha.categoria}
              aoMudar={categoria => aoMudar(linhas.with(i, { ...linha, categoria }))}
            />
          </GradeDoFormulario>
        </CartaoDeLinha>
      ))}
      <BotaoAdicionar onClick={() => aoMudar([...linhas, { empresaId: '', categoria: '' }])}>
        Adicionar empresa
      </BotaoAdicionar>
    </SubsecaoDoFormulario>
  )
}
