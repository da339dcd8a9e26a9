/*
 * Imports contacts from CSV text, read from a file or pasted. Both ways fill the same state, from
 * which the lines that may enter and those that may not are worked out again whenever the text or
 * the address book changes. Importing writes the accepted lines in batches under a progress bar,
 * then empties the text and keeps the lines whose write failed, which are then listed in place of
 * the reading problems.
 */
import { useMemo, useState } from 'react'
import { quantidadeComNome } from '@/data/calendario/textos'
import { gravarVarios, jaEntrou } from '@/data/gravacao/gravarVarios'
import { idDoConteudo } from '@/data/texto/sha256'
import { BarraDeAndamento } from '@/data/trabalho/BarraDeAndamento'
import { emFatias } from '@/data/trabalho/emFatias'
import { useTrabalhoLongo } from '@/data/trabalho/useTrabalhoLongo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Botao } from '@/data/ui/pagina/Botao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { ContatoDeAssinatura, GrupoDeContatos } from '../tipos'
import { EscolhaDoCsv } from './EscolhaDoCsv'
import { type ContatosDaPlanilha, importarContatos } from './importarContatos'
import { LinhasQueNaoEntraram } from './LinhasQueNaoEntraram'

const POR_VEZ = 100

/**
 * Cuts a list into consecutive batches of at most POR_VEZ, in the same order: 250 items give 100,
 * 100 and 50, and an empty list gives no batch.
 */
const emLevas = <T,>(itens: readonly T[]): T[][] =>
  Array.from({ length: Math.ceil(itens.length / POR_VEZ) }, (_, i) => itens.slice(i * POR_VEZ, (i + 1) * POR_VEZ))

interface Props {
  agenda: readonly ContatoDeAssinatura[]
  grupos: readonly GrupoDeContatos[]
  aoTerminar: () => void
}

export function ImportarPlanilha({ agenda, grupos, aoTerminar }: Props) {
  const [texto, setTexto] = useState('')
  const [grupoId, setGrupoId] = useState('')
  // Lines refused while writing. They need a state of their own because naoEntram is derived from
  // the text, which is emptied after an import.
  const [falhas, setFalhas] = useState<ContatosDaPlanilha['naoEntram']>([])
  const { andamento, rodar } = useTrabalhoLongo()
  const { gravar, gravando } = useGravacao()
  const { entram, naoEntram } = useMemo(() => importarContatos(texto, agenda), [texto, agenda])

  // New text, from the file or the box, discards the failures of the import before it.
  function ler(novo: string) {
    setTexto(novo)
    setFalhas([])
  }

  const gravarLeva = async (leva: ContatosDaPlanilha['entram']) => {
    const itens = leva.map(async contato => {
      // The line number serves the messages and is left out of the stored record.
      const { linha: _, ...dados } = contato
      // The id comes from the content, with linha included, so the same line imported again gets
      // the same id and is refused as already there instead of becoming a second contact.
      return { id: await idDoConteudo(contato), novo: true, dados: { ...dados, grupos: grupoId ? [grupoId] : [] } }
    })
    const erros = await gravarVarios('assinaturas_contatos', await Promise.all(itens))
    // Errors are matched to contacts by position, which holds because Promise.all keeps the order
    // of leva. An empty position means that line was saved.
    return leva.flatMap(({ linha, nome }, i) => {
      if (!erros[i]) return []
      const porque = jaEntrou(erros[i]) ? 'esta linha já foi importada.' : mensagemDeErro(erros[i], 'salvar o contato')
      return { linha, motivo: `Linha ${linha} (${nome}): ${porque}` }
    })
  }

  const importar = () =>
    gravar(async () => {
      const naoGravados = (await rodar(acompanhamento => emFatias(emLevas(entram), gravarLeva, acompanhamento)))?.flat()
      // Without a result from the long job, stop before the text is emptied, so its lines remain
      // in the box.
      if (!naoGravados) return null
      setTexto('')
      setFalhas(naoGravados)
      if (!naoGravados.length) aoTerminar()
      // entram is still the list from the render in which the button was clicked, so emptying the
      // text does not alter the count: 120 lines with 3 failures give 117.
      const importados = entram.length - naoGravados.length
      return `${quantidadeComNome(importados, 'contato importado', 'contatos importados')}.`
    }, 'importar os contatos')

  return (
    <SecaoDaPagina className="flex flex-col gap-4">
      <NotaDoFormulario>
        Colunas: <b>nome</b>, <b>email</b> e/ou <b>celular</b>; e, se quiser, <b>cpf</b>, <b>empresa</b>, <b>cargo</b> e{' '}
        <b>observacao</b>.
      </NotaDoFormulario>
      <EscolhaDoCsv aoLer={ler} />
      <CampoForm label="Ou cole aqui">
        <CaixaDeTexto
          rows={7}
          className="font-mono"
          placeholder={'nome;email;celular;cpf;empresa\nMarta Reis;marta@empresa.com.br;21987654321;;Condomínio Solar'}
          value={texto}
          disabled={gravando}
          aoMudar={ler}
        />
      </CampoForm>
      {grupos.length > 0 && (
        <CampoForm label="Pôr todos no grupo" className="max-w-sm">
          <Selecao ordenar vazio="Nenhum grupo" value={grupoId} opcoes={grupos} aoEscolher={setGrupoId} />
        </CampoForm>
      )}
      {/* Durante a gravação, os que acabam de entrar na agenda pareceriam repetidos. */}
      {!gravando && <LinhasQueNaoEntraram problemas={texto.trim() ? naoEntram : falhas} />}
      <BarraDeAndamento rotulo="Salvando os contatos" andamento={andamento} />
      <Botao className="self-start" disabled={!entram.length || gravando} onClick={() => void importar()}>
        {entram.length ? `Importar ${quantidadeComNome(entram.length, 'contato', 'contatos')}` : 'Importar'}
      </Botao>
    </SecaoDaPagina>
  )
}
