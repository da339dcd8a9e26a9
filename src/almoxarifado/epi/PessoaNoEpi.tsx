/*
 * Shows one person's equipment record, the material still with them and their sizes, and prints
 * the record and the return paper. A single possession document feeds both the record lines and
 * the material list, each through its own calculation for today. Person, brand, day and issuer are
 * gathered once and shared by the two papers. Printing waits for the possessions and for the
 * registration data, while the sizes form depends on neither.
 */
import { ClipboardCheck, Printer } from 'lucide-react'
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { useDoc, useDocumentosPorId } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { DataTable } from '@/data/ui/listas/DataTable'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import { motivoDoErro } from '@/sessao/erros/frases'
import { podeLerFichaCompleta } from '@/sessao/permissoes/direitos'
import type { PosseComPosto } from '../dados/quemTemOQue'
import { posseComPostos } from '../dados/quemTemOQue'
import type { CadastroDoAlmox } from '../dados/useCadastroDoAlmox'
import { useLugaresDoAlmox } from '../dados/useLugaresDoAlmox'
import { useMarcaDaEmpresa } from '../dados/useMarcaDaEmpresa'
import { MiniaturaDoItem } from '../itens/MiniaturaDoItem'
import { dataDoAlmox, quantidadeComUnidade } from '../itens/textosDoItem'
import { DetalheDoDocumento } from '../movimentar/DetalheDoDocumento'
import type { PessoaDoDestino } from '../movimentar/useDestinosDoAlmoxarifado'
import { CabecalhoDoAberto } from '../pagina/CabecalhoDoAberto'
import { fichaDeHoje, idDaPosse } from '../saldos/posseGuardada'
import { colunasDaFicha } from './colunasDaFicha'
import { FormularioDeTamanhos } from './FormularioDeTamanhos'
import { abrirDevolucaoDeMaterial, abrirFichaDeEpi } from './papeisDeEpi'
import { materialComEla } from './pessoasDoEpi'

interface PropsDoMaterial {
  posse: readonly PosseComPosto[]
  prestador: boolean
  cadastro: CadastroDoAlmox
}

/**
 * Being late shows twice, in the row colour and in the written word, so it does not rest on colour
 * alone. The label for what is not a loan depends on who holds it: for a prestador it is plain
 * material.
 */
const MaterialComEla = ({ posse, prestador, cadastro }: PropsDoMaterial) => (
  <ul className="divide-y divide-slate-100 rounded-lg border border-slate-200 bg-white">
    {posse.map(
      ({ chave, itemId, itemNome, tamanho, natureza, comEle, unidade, ultimaEntrega, devolverAte, atrasado }) => (
        <li key={chave} className={`flex items-center gap-3 px-3 py-2 ${atrasado ? 'bg-red-50' : ''}`}>
          <MiniaturaDoItem item={cadastro.itensPorId.get(itemId)} />
          <div className="min-w-0 flex-1">
            <p className="text-sm font-medium break-words text-slate-900">
              {itemNome}
              {tamanho && ` (${tamanho})`}
            </p>
            <p className="text-xs text-slate-600">
              {natureza === 'emprestimo' ? 'Empréstimo' : prestador ? 'Material' : 'Uniforme / EPI'} · entregue em{' '}
              {dataDoAlmox(ultimaEntrega)}
              {devolverAte && ` · devolver até ${dataDoAlmox(devolverAte)}`}
            </p>
          </div>
          <div className="shrink-0 text-right text-sm tabular-nums">
            <b>{quantidadeComUnidade(comEle, unidade)}</b>
            {atrasado && <p className="text-xs font-medium text-red-700">atrasado</p>}
          </div>
        </li>
      ),
    )}
  </ul>
)

interface Props {
  pessoa: PessoaDoDestino
  cadastro: CadastroDoAlmox
  aoVoltar: () => void
}

export function PessoaNoEpi({ pessoa, cadastro, aoVoltar }: Props) {
  const { id, nome, matricula, cargo, postoNome, freelancer, empresaId } = pessoa
  const { ator, role, permissoes, isSuperAdmin } = useAuth()
  const notificar = useToast()
  // One day for the whole render: overdue exchanges, late returns and the printed papers are all
  // reckoned from it.
  const dia = hoje()
  // The hook returns a function, called at once with the person's company; without a company, that
  // function decides which brand applies.
  const marca = useMarcaDaEmpresa()(empresaId)
  const lugares = useLugaresDoAlmox()
  const leFicha = podeLerFichaCompleta(role, permissoes, isSuperAdmin)
  // Whoever may not read the full record reads the staff version, under the same id. CPF or
  // admission date missing from what was read goes to the paper as undefined, without stopping it.
  const { data: cadastroDela, carregando: lendoCadastro } = useDoc(leFicha ? 'funcionarios' : 'funcionarios_quadro', id)
  // The id is built from the holder's type and id, so the person's possessions are fetched
  // directly, with no search through the collection. semCopia is kept apart from erro: it gets a
  // notice of its own about the lack of signal.
  const { data: guardada, carregando, erro, semCopia } = useDoc('almox_posses', idDaPosse({ tipo: 'pessoa', id }))
  // Applies to the record on screen and to its printed copy. The material with the person and the
  // return paper do not look at it, so uniforms are not dropped from a return by leaving it
  // unticked.
  const [incluiUniformes, setIncluiUniformes] = useState(false)
  // The id of the document open in the detail; empty means none is open.
  const [documento, setDocumento] = useState('')
  // Without a stored document there are no lines, and the table says nothing was delivered. The
  // table receives a reversed copy and takes each row's id from the position in this array, so
  // linhas must keep its order and its objects; the printed record gets it unreversed.
  const linhas = guardada ? fichaDeHoje(guardada, dia, incluiUniformes) : []
  // Signature drawings are fetched just for the lines that have one. A line with temAssinatura
  // false yields false instead of an id, and the filter takes it out: lines giving 'a', false and
  // 'b' ask for 'a' and 'b'.
  const desenhos = useDocumentosPorId(
    'almox_assinaturas',
    linhas.map(linha => linha.temAssinatura && linha.documentoId).filter(um => um !== false),
  )
  const { itensPorId, tamanhosPorPessoa } = cadastro
  // Starts from the same stored document as the lines, but with posts and items joined in. It
  // feeds both the list on screen and the return paper, so the two show the same material.
  const posse = materialComEla(guardada ? posseComPostos([guardada], dia, { itensPorId, lugares }) : [], freelancer)
  // What the two papers have in common; each button adds its own part.
  const noPapel = {
    pessoa: { nome, matricula, cargo, postoNome, cpf: cadastroDela?.cpf, admissao: cadastroDela?.admissao },
    marca,
    hoje: dia,
    emitidoPor: ator?.nome ?? '',
  }
  // The functions that open papers answer with the problem in words, or null when there is none,
  // and null shows nothing. One of them answers at once and the other has to be awaited before its
  // answer comes here.
  const dizer = (problema: string | null) => problema && notificar(problema, 'error')
  // While this holds, the two sections below stay hidden: their empty messages would state that
  // the person has nothing when the truth is that it was not read.
  const semLeitura = carregando || !!erro || !!semCopia
  // O papel que saísse antes iria sem o CPF e a admissão.
  const semPapel = semLeitura || lendoCadastro

  // The sizes section stays outside the semLeitura condition because its data comes from cadastro,
  // so sizes can be seen even if the equipment record fails to load.
  return (
    <>
      <CabecalhoDoAberto
        lista="Pessoas"
        aoVoltar={aoVoltar}
        titulo={nome}
        apoio={[matricula && `Matrícula ${matricula}`, cargo, postoNome].filter(Boolean).join(' · ')}
      >
        <Botao
          variante="secundario"
          icone={<ClipboardCheck aria-hidden size={16} />}
          disabled={semPapel}
          onClick={() => dizer(abrirDevolucaoDeMaterial({ ...noPapel, prestador: freelancer, posse }))}
        >
          {freelancer ? 'Termo de devolução' : 'Checklist de devolução'}
        </Botao>
        <Botao
          icone={<Printer aria-hidden size={16} />}
          disabled={semPapel}
          onClick={async () => dizer(await abrirFichaDeEpi({ ...noPapel, linhas, incluiUniformes }))}
        >
          Imprimir a ficha
        </Botao>
      </CabecalhoDoAberto>
      {erro && <ErroComTentar mensagem={`Não consegui ler a ficha: ${motivoDoErro(erro)}.`} />}
      {semCopia && <Aviso>Sem sinal, a ficha desta pessoa não está neste aparelho.</Aviso>}
      {carregando && <Esqueleto linhas={6} altura="h-12" />}
      {!semLeitura && (
        <>
          <SecaoDoFormulario
            id="ficha-de-epi"
            titulo="Ficha de EPI"
            acoes={
              <LinhaDeMarcar checked={incluiUniformes} aoMudar={setIncluiUniformes}>
                Com os uniformes
              </LinhaDeMarcar>
            }
          >
            <DataTable
              data={linhas.toReversed()}
              columns={colunasDaFicha({ itensPorId, desenhos, hoje: dia })}
              // O mesmo item pode vir duas vezes no mesmo documento.
              getRowId={linha => String(linhas.indexOf(linha))}
              classeDaLinha={({ trocaVencida }) => trocaVencida && 'bg-red-50!'}
              aoAbrir={({ documentoId }) => setDocumento(documentoId)}
              emptyMessage="Nenhuma entrega registrada para esta pessoa."
            />
          </SecaoDoFormulario>
          <SecaoDoFormulario id="com-ela" titulo="Material com ela">
            {posse.length ? (
              <MaterialComEla posse={posse} prestador={freelancer} cadastro={cadastro} />
            ) : (
              <p className="text-sm text-slate-600">Nada consta com esta pessoa.</p>
            )}
          </SecaoDoFormulario>
        </>
      )}
      <SecaoDoFormulario id="tamanhos" titulo="Tamanhos">
        <FormularioDeTamanhos funcionarioId={id} guardados={tamanhosPorPessoa.get(id)} />
      </SecaoDoFormulario>
      {documento && <DetalheDoDocumento id={documento} cadastro={cadastro} aoFechar={() => setDocumento('')} />}
    </>
  )
}
