/*
 * Shows one company's rubricas in two tabs, with a dialog on top for the rubrica whose code is
 * open. The page component picks the company from the visible ones and passes it down with the
 * current tab and the code asked for in the address. The inner table component reads that
 * company's data once and hands the same object to both tabs and to the dialog. It is keyed by
 * company id, so changing company mounts it again and drops the code that was open.
 */
import { Activity, useState } from 'react'
import { useSearchParams } from 'react-router'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, Painel, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { AbaDasRubricas } from './AbaDasRubricas'
import { AbaDasVerbas } from './AbaDasVerbas'
import { JanelaDaRubrica } from './JanelaDaRubrica'
import { useRubricasDaEmpresa } from './useRubricasDaEmpresa'

const ABAS = { rubricas: 'Rubricas', verbas: 'Verbas da folha' }

function TabelaDaEmpresa({ empresaId, aba, pedida }: { empresaId: string; aba: string; pedida: string | null }) {
  const rubricas = useRubricasDaEmpresa(empresaId)
  // The code from the address only seeds this state at mount. After that the tab's clicks and the
  // dialog's closing rule it, so a closed dialog does not reopen while the address still carries
  // the code.
  const [codigo, setCodigo] = useState(pedida)
  if (rubricas.erro) return <ErroComTentar mensagem={mensagemDeErro(rubricas.erro, 'ler as rubricas')} />
  if (rubricas.lendo) return <Esqueleto linhas={8} altura="h-11" />
  // Looked up again on each render, so the dialog gets the row as last read, and a code that is
  // not in the table opens nothing.
  const aberta = rubricas.linhas.find(linha => linha.codigo === codigo)
  return (
    <>
      <Activity mode={aba === 'verbas' ? 'hidden' : 'visible'}>
        <AbaDasRubricas rubricas={rubricas} abrir={setCodigo} />
      </Activity>
      <Activity mode={aba === 'verbas' ? 'visible' : 'hidden'}>
        <AbaDasVerbas rubricas={rubricas} />
      </Activity>
      {aberta && <JanelaDaRubrica linha={aberta} rubricas={rubricas} aoFechar={() => setCodigo(null)} />}
    </>
  )
}

export function RubricasDaEmpresaPage() {
  const { empresasVisiveis, empresaSelecionada, carregando } = useEmpresa()
  const [parametros] = useSearchParams()
  const [aba, setAba] = useVistaDaTela('aba', ABAS)
  // A escolha feita aqui vale até alguém trocar a empresa no cabeçalho.
  const [escolha, setEscolha] = useState({ id: parametros.get('empresa'), noCabecalho: empresaSelecionada })
  // Order is priority: the choice made here, then the header. With B in the address and A in the
  // header this gives [B, A] and B wins; once the header moves to C it gives [false, C], and false
  // matches no id.
  const pedidas = [escolha.noCabecalho === empresaSelecionada && escolha.id, empresaSelecionada]
  // An id outside the visible companies finds nothing and gives way to the next candidate, then to
  // the first visible company. The result is undefined only when there is no visible company.
  const empresa =
    pedidas.flatMap(pedida => empresasVisiveis.filter(({ id }) => id === pedida))[0] ?? empresasVisiveis[0]
  // Without a company in the address the shown one is compared with itself, so the code still
  // applies. With another company named there, the code is held back, or it could open a rubrica
  // of the wrong table.
  const doEndereco = (parametros.get('empresa') ?? empresa?.id) === empresa?.id

  return (
    <Pagina>
      <TituloDaPagina
        titulo="Rubricas da empresa"
        subtitulo="Como cada rubrica chega ao contracheque: dando o código a uma verba que a folha calcula, ou lançada à mão na Prévia."
        acoes={
          empresasVisiveis.length > 1 && (
            <Selecao
              aria-label="Empresa das rubricas"
              className="w-72 max-w-full"
              value={empresa?.id}
              aoEscolher={id => setEscolha({ id, noCabecalho: empresaSelecionada })}
              opcoes={empresasVisiveis}
            />
          )
        }
      />
      {empresa ? (
        <>
          <Segmentos rotulo="O que ver" valor={aba} opcoes={ABAS} aoMudar={setAba} />
          <TabelaDaEmpresa
            key={empresa.id}
            empresaId={empresa.id}
            aba={aba}
            pedida={doEndereco ? parametros.get('codigo') : null}
          />
        </>
      ) : carregando ? (
        <Esqueleto linhas={8} altura="h-11" />
      ) : (
        <Painel>
          <Vazio
            titulo="Nenhuma empresa cadastrada"
            dica="Cada empresa tem a sua tabela de rubricas: cadastre a primeira em Empresas."
          />
        </Painel>
      )}
    </Pagina>
  )
}
