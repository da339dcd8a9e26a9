/*
 * Previews and downloads the operators' files for one benefit and month, built in the browser from
 * the rows the caller passes in. arquivosDaCentral sorts the outcome into ready files, company
 * groups blocked with reasons, and people left out. Each of the three has its own section, so a
 * blocked company does not stop the others from being downloaded. Registration files that
 * accompany an order are downloaded separately, from their own button.
 */
import { useMemo } from 'react'
import { mesBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { formatarCnpj } from '@/data/texto/documento'
import { Aviso, AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import type { Beneficio } from '../../compraDeBeneficio'
import { baixarArquivo } from '../../operadoras/arquivoDaOperadora'
import type { ArquivoDoMes, ComplementoDoArquivo, GrupoDoArquivo } from '../../operadoras/arquivos/tipos'
import { LinkPreencherAgora } from '../../operadoras/tela/LinkPreencherAgora'
import { ProdutoNoPortalVR } from '../../operadoras/tela/ProdutoNoPortalVR'
import { ROTULOS_DOS_BENEFICIOS } from '../../pedidos/estados'
import { CampoDaFornecedora } from '../campos'
import { arquivosDaCentral, fraseDosArquivosBaixados } from './operadorasDoMes'
import { fonteDaTaxa } from './PainelDasOperadoras'
import type { LinhaDaCentral } from './pendencias'
import type { Central } from './useCentral'

/**
 * Either name may be empty; filtering first avoids a dangling separator.
 */
const nomeDoGrupo = ({ empresaNome, sistemaNome }: GrupoDoArquivo) =>
  [empresaNome, sistemaNome].filter(Boolean).join(' · ')

/**
 * The text itself is the React key, so repeats are removed first. Two identical reasons therefore
 * show as one line.
 */
const Itens = ({ textos }: { textos: readonly string[] }) => (
  <ul className="max-h-48 list-disc overflow-y-auto pl-5">
    {[...new Set(textos)].map(texto => (
      <li key={texto}>{texto}</li>
    ))}
  </ul>
)

/**
 * Same removal of repeats as in Itens. With no texts the div has no children and empty:hidden
 * takes it out of the layout, so callers need not test the length.
 */
const Avisos = ({ textos }: { textos: readonly string[] }) => (
  <div className="max-h-48 overflow-y-auto empty:hidden">
    {[...new Set(textos)].map(texto => (
      <AvisoEmLinha key={texto}>{texto}</AvisoEmLinha>
    ))}
  </div>
)

function Complemento({ complemento }: { complemento: ComplementoDoArquivo }) {
  const notify = useToast()
  const { rotulo, pessoas, nomeArquivo, avisos } = complemento
  function baixar() {
    baixarArquivo(complemento)
    notify(`${rotulo}: ${pessoas} pessoa(s).`)
  }
  return (
    <Aviso
      gravidade="info"
      acoes={
        <Botao variante="secundario" onClick={baixar}>
          Baixar o cadastro
        </Botao>
      }
    >
      <p>
        {rotulo} — {pessoas} pessoa(s), para cadastrar na RioCard antes do pedido.
      </p>
      <p className="text-xs break-all">{nomeArquivo}</p>
      <Avisos textos={avisos} />
    </Aviso>
  )
}

function Arquivo({ arquivo }: { arquivo: ArquivoDoMes }) {
  // The optional parts of the card hang on these fields: a missing cnpj, rate or VR product simply
  // drops its piece of text.
  const { cnpj, nomeArquivo, taxa, aHomologar, produtoVR } = arquivo
  // The rate arrives already calculated, as a percentage and as centavos, and is formatted here
  // without being added to the file total. With no rate, the free-portal sentence appears just for
  // modoDeCompra 'portal'; in other modes nothing is said. Blocked complements are listed with
  // their reasons and do not hold back the main file.
  return (
    <article className="flex flex-col gap-2 rounded-lg border border-slate-200 p-3">
      <div className="flex flex-wrap justify-between gap-x-4">
        <div className="min-w-0">
          <h3 className="font-semibold text-slate-900">{nomeDoGrupo(arquivo)}</h3>
          <p className="text-xs break-all">
            {cnpj && `CNPJ ${formatarCnpj(cnpj)} · `}
            {nomeArquivo}
          </p>
        </div>
        <p className="tabular-nums">
          {arquivo.pessoas} pessoa(s) · <b>{formatarCentavos(arquivo.totalArquivoCentavos)}</b>
        </p>
      </div>
      {arquivo.origemDosDados === 'legado' && (
        <AvisoEmLinha>Com os dados antigos do ambiente — confira em Parâmetros DP.</AvisoEmLinha>
      )}
      {arquivo.layoutId === 'vr' && produtoVR && <ProdutoNoPortalVR produto={produtoVR} />}
      {taxa ? (
        <p title={fonteDaTaxa(taxa)}>
          Taxa da operadora: {taxa.pct.toLocaleString('pt-BR')}%{taxa.condicao && ` (${taxa.condicao})`} ={' '}
          {formatarCentavos(taxa.centavos)} — custo da empresa, fora do desconto de 6%.
        </p>
      ) : (
        arquivo.modoDeCompra === 'portal' && <p>Esta empresa compra pelo portal gratuito: sem taxa da operadora.</p>
      )}
      {aHomologar.length > 0 && (
        <div className="text-xs">
          A homologar com pedido-teste antes do primeiro envio real:
          <Itens textos={aHomologar} />
        </div>
      )}
      <Avisos textos={arquivo.avisos} />
      {arquivo.complementos.map(complemento => (
        <Complemento key={complemento.id} complemento={complemento} />
      ))}
      {arquivo.complementosBloqueados.map(({ rotulo, motivos }) => (
        <Aviso key={rotulo}>
          {rotulo} não saiu (o pedido acima sai normalmente):
          <Itens textos={motivos} />
        </Aviso>
      ))}
    </article>
  )
}

interface Props {
  central: Central
  beneficio: Beneficio
  /**
   * These rows decide both what goes into the files and which companies get a supplier field.
   */
  linhas: readonly LinhaDaCentral[]
  aoFechar: () => void
}

export function JanelaDosArquivos({ central, beneficio, linhas, aoFechar }: Props) {
  const notify = useToast()
  // Taken out of central one by one so that the memo below depends on these values and not on the
  // identity of the whole object.
  const { base, competencia, fornecedoraDe } = central
  // The files are rebuilt when the rows, benefit or supplier choice change, not on each render.
  // The date passed in is therefore the moment of the last rebuild, not of the download click.
  const conjunto = useMemo(
    () => arquivosDaCentral(linhas, beneficio, { base, competencia, fornecedoraDe }, new Date()),
    [linhas, beneficio, base, competencia, fornecedoraDe],
  )
  const { arquivos, bloqueios, fora } = conjunto
  // VT has no supplier to choose here. For VR and VA a company appears when at least one row
  // belongs to someone it employs, so a company with no rows gets no field.
  const comFornecedora =
    beneficio === 'VT' ? [] : base.empresas.filter(({ id }) => linhas.some(({ func }) => func.empresaId === id))
  // With nothing ready, the click ends in an error message instead of silently doing nothing.
  // Otherwise each ready file is downloaded in turn, and the closing message receives the whole
  // result, blocked groups and excluded people included.
  function baixarTodos() {
    if (!arquivos.length) return notify('Nenhum arquivo pronto — veja o motivo de cada empresa na lista.', 'error')
    for (const arquivo of arquivos) baixarArquivo(arquivo)
    notify(fraseDosArquivosBaixados(conjunto, beneficio))
  }
  // Files and blocked groups use company plus sistema as key, so each list must hold at most one
  // entry per pair. A blocked reason shows a link when it has a destino, the place where the
  // lacking data can be filled in.
  return (
    <Janela
      open
      size="lg"
      title="Arquivos das operadoras"
      subtitulo={`${ROTULOS_DOS_BENEFICIOS[beneficio]} de ${mesBr(competencia)}`}
      aoFechar={aoFechar}
      footer={<Botao onClick={baixarTodos}>Baixar todos</Botao>}
    >
      <div className="flex flex-col gap-3 text-sm text-slate-700">
        <NotaDoFormulario>
          Saem das linhas da tela, sem os acertos da conta corrente e sem descontar o que já foi comprado. Baixar aqui
          não cria nem muda pedido.
        </NotaDoFormulario>
        <div className="grid gap-3 empty:hidden sm:grid-cols-2">
          {comFornecedora.map(({ id, nome }) => (
            <CampoForm key={id} label={nome}>
              <CampoDaFornecedora beneficio={beneficio} empresaId={id} empresaNome={nome} de={central} />
            </CampoForm>
          ))}
        </div>
        {arquivos.map(arquivo => (
          <Arquivo key={`${arquivo.empresaId} ${arquivo.sistema}`} arquivo={arquivo} />
        ))}
        {bloqueios.map(bloqueio => (
          <Aviso key={`${bloqueio.empresaId} ${bloqueio.sistema}`} gravidade="impede">
            <b>{nomeDoGrupo(bloqueio)}: o arquivo não saiu.</b>
            {bloqueio.motivos.map(({ texto, destino }) => (
              <p key={texto}>
                {texto} {destino && <LinkPreencherAgora destino={destino} />}
              </p>
            ))}
          </Aviso>
        ))}
        {fora.length > 0 && (
          <Aviso>
            <b>Fora dos arquivos</b>
            <Itens
              textos={fora.map(
                ({ nome, valorCentavos, motivo }) => `${nome} (${formatarCentavos(valorCentavos)}): ${motivo}`,
              )}
            />
          </Aviso>
        )}
      </div>
    </Janela>
  )
}
