/*
 * Draws a venue's price table as rows with an editable quantity and turns each edit into a new
 * list of vagas for the parent. Nothing is held in state here: the quantities are read back from
 * vagas on every render, so an edit shows only once the parent passes the new list in. The
 * matching and price rules live in formularioDoEvento; these components choose which rows and
 * notices appear.
 */
import { Minus, Plus } from 'lucide-react'
import { juntarClasses, primeiroInteiro } from '@/data/texto/basico'
import { Aviso, AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { formatarDinheiroDoEvento as dinheiro } from '../noite/contasDaNoite'
import type { Evento, LocalDeEvento, PrecoDeEvento, Vaga } from '../tipos'
import {
  cobrarPelaTabela,
  definirQuantidadeDaVaga,
  precosDaCasa,
  quantidadeDoPreco,
  vagasParaGravar,
  vagasPorConferir,
  valoresQueFaltam,
} from './formularioDoEvento'

interface Props {
  local: LocalDeEvento | undefined
  precos: readonly PrecoDeEvento[]
  vagas: readonly Vaga[]
  veValores: boolean
  /** A que se edita; nula numa noite nova, ou numa cópia. */
  guardada: Evento | null
  /**
   * Receives the whole replacement list, not just the vaga that changed.
   */
  aoMudar: (vagas: Vaga[]) => void
}

interface PropsDoAnterior extends Pick<Props, 'vagas' | 'aoMudar'> {
  dono: string
  /**
   * Keyed by object identity: cobrarPelaTabela looks up these same Vaga objects, so a copied vaga
   * would not be found and would keep its old charge.
   */
  fora: ReadonlyMap<Vaga, PrecoDeEvento>
}

function LinhaDePreco({
  preco,
  vagas,
  veValores,
  aoMudar,
}: Omit<Props, 'local' | 'precos' | 'guardada'> & { preco: PrecoDeEvento }) {
  // A vaga belongs to this row when funcao and diariaCentavos both match; rotulo is not compared.
  // No match gives 0.
  const quantos = quantidadeDoPreco(vagas, preco)
  // Negative or unreadable input counts as 0, and 0 removes the vaga: from 1, the minus button
  // sends 0 and the entry leaves the list. Adding a new one also drops vagas with neither a daily
  // rate nor a charge, such as the blank starting row.
  const definir = (n: unknown) => aoMudar(definirQuantidadeDaVaga(vagas, preco, n))
  const nome = [preco.funcao, preco.rotulo].filter(Boolean).join(' · ')
  // A zero meal or commission leaves false in the array, which the filter drops so that no stray
  // separator appears.
  const valores = [
    `paga ${dinheiro(preco.diariaCentavos)}`,
    `cobra ${dinheiro(preco.cobradoCentavos)}`,
    preco.refeicaoCentavos > 0 && `ref ${dinheiro(preco.refeicaoCentavos)}`,
    preco.comissaoCentavos > 0 && `com ${dinheiro(preco.comissaoCentavos)}`,
  ]
    .filter(Boolean)
    .join(' · ')
  return (
    <li
      className={juntarClasses(
        'flex flex-wrap items-center gap-x-3 gap-y-1 rounded-lg border px-3 py-2',
        quantos > 0 ? 'border-marca-500 bg-marca-50' : 'border-slate-200',
      )}
    >
      <div className="min-w-0 flex-1 basis-40">
        <p className="text-sm font-medium text-slate-900">{nome}</p>
        {veValores && <p className="text-xs text-slate-600 tabular-nums">{valores}</p>}
      </div>
      <div className="flex items-center gap-1">
        <BotaoIcone
          title="Tirar 1 vaga"
          aria-label={`Tirar 1 vaga: ${nome}`}
          disabled={!quantos}
          onClick={() => definir(quantos - 1)}
        >
          <Minus aria-hidden size={16} />
        </BotaoIcone>
        <CampoTexto
          inputMode="numeric"
          title="Digite a quantidade de vagas"
          aria-label={`Vagas: ${nome}`}
          maxLength={3}
          value={quantos || ''}
          aoMudar={texto => definir(primeiroInteiro(texto))}
          className="w-14 text-center"
        />
        <BotaoIcone title="Somar 1 vaga" aria-label={`Somar 1 vaga: ${nome}`} onClick={() => definir(quantos + 1)}>
          <Plus aria-hidden size={16} />
        </BotaoIcone>
      </div>
    </li>
  )
}

function PrecosDoAnterior({ dono, fora, vagas, aoMudar }: PropsDoAnterior) {
  const frases = [...fora].map(
    ([vaga, preco]) =>
      `${vaga.funcao} cobra-se a ${dinheiro(preco.cobradoCentavos)}, e a vaga está a ${dinheiro(vaga.cobradoCentavos)}`,
  )
  // The button replaces charge, meal and commission but keeps diariaCentavos. A vaga at 25000
  // against a table price of 30000 becomes 30000, so it no longer differs and leaves this notice.
  return (
    <Aviso
      gravidade="atencao"
      acoes={
        <Botao variante="secundario" onClick={() => aoMudar(cobrarPelaTabela(vagas, fora))}>
          Usar a tabela de {dono}
        </Botao>
      }
    >
      Na tabela de {dono}, {frases.join('; ')}.
    </Aviso>
  )
}

export function VagasPelaTabela({ local, precos, guardada, ...resto }: Props) {
  // A function with a price of the client's own is left out of padrao. Without a local, proprios
  // is empty.
  const { proprios, padrao } = precosDaCasa(precos, local?.clienteId)
  // Filtered first, so a blank row with quantity 0 does not raise the missing-values warning.
  const faltam = valoresQueFaltam(vagasParaGravar(resto.vagas))
  const dono = local?.clienteNome || local?.nome || ''
  // Empty without a local, and for a saved night with no client or the same client as the local.
  const fora = vagasPorConferir(guardada, local, resto.vagas, precos)
  const linhas = (lista: readonly PrecoDeEvento[]) => (
    <ul className="grid gap-2 lg:grid-cols-2">
      {lista.map(preco => (
        <LinhaDePreco key={preco.id} preco={preco} {...resto} />
      ))}
    </ul>
  )
  return (
    <div className="flex flex-col gap-3">
      <h4 className="text-sm font-medium text-slate-900">
        ⚡ Montar pela tabela de preços{proprios.length > 0 && ` — ${dono}`}
      </h4>
      {fora.size > 0 && <PrecosDoAnterior dono={dono} fora={fora} vagas={resto.vagas} aoMudar={resto.aoMudar} />}
      {!local && (
        <NotaDoFormulario>
          Escolha o local lá em cima para ver a tabela DAQUELA casa — abaixo está só a tabela padrão.
        </NotaDoFormulario>
      )}
      {local && !proprios.length && padrao.length > 0 && (
        <NotaDoFormulario>
          {dono} ainda não tem tabela própria — valendo a tabela padrão. Para criar uma, use Eventos → Tabela de preços
          e marque o contratante.
        </NotaDoFormulario>
      )}
      {!proprios.length && !padrao.length && (
        <NotaDoFormulario>
          {precos.some(({ ativo }) => ativo)
            ? 'Nenhum modelo se aplica aqui — os preços cadastrados são exclusivos de outras casas.'
            : 'Ainda não há preços cadastrados.'}
        </NotaDoFormulario>
      )}
      {proprios.length > 0 && linhas(proprios)}
      {proprios.length > 0 && padrao.length > 0 && (
        <p className="text-xs text-slate-600">Tabela padrão (funções sem preço exclusivo desta casa)</p>
      )}
      {padrao.length > 0 && linhas(padrao)}
      {faltam && <AvisoEmLinha>⚠ {faltam}</AvisoEmLinha>}
    </div>
  )
}
