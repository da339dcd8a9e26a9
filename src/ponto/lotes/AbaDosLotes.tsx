/*
 * Lists the recorded batches, newest first, and undoes one of them. Pressing the button on a row
 * only chooses the batch and opens the window; the undo itself starts there, once a reason is
 * typed. It runs inside the gravar received from the page, which gets the closing phrase, while
 * desfazerLoteDePonto reports its progress to the bar. A batch undone only in part keeps its
 * button, so the same path continues it.
 */
import { limitar, ordenarPor } from '@nuvem/cliente/banco'
import { useState } from 'react'
import { dataHoraBrAs } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { BarraDeAndamento } from '@/data/trabalho/BarraDeAndamento'
import type { Andamento } from '@/data/trabalho/emFatias'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { MotivoEBotao } from './campos'
import { desfazerLoteDePonto } from './gravarLote'
import { emPessoas, NOMES_DOS_LOTES, resumoDoLote } from './resumoDoLote'
import type { LoteDePonto } from './tipos'
import type { PropsDaAba } from './useGravacaoEmLote'

/**
 * Both the first limit and the step of each request for older batches.
 */
const POR_VEZ = 30
const NOMES_A_VISTA = 4

const O_QUE_SAI: Record<LoteDePonto['tipo'], string> = {
  externo: 'Os dias deixam de contar como registro externo; as faltas e os horários gravados junto continuam.',
  importacao: 'As batidas importadas são apagadas; as que o DP corrigiu depois continuam.',
}

/**
 * Quotes two warnings at most, but counts them all: with five, the phrase says 5 and shows the
 * first two. The row of the batch lists whatever is stored in desfeito.avisos.
 */
const fraseDoDesfeito = (avisos: readonly string[]): string =>
  avisos.length
    ? `Lote desfeito, com ${avisos.length} aviso(s): ${avisos.slice(0, 2).join('; ')}`
    : 'Lote desfeito. Os dias voltaram a ser apurados como antes.'

/**
 * The desfeito field decides what shows: absent, the batch stands; with inteiro, it is fully
 * undone; without it, the badge says in part. parouEm, when present, tells how many people are
 * still to be undone.
 */
function DadosDoLote({ lote }: { lote: LoteDePonto }) {
  const { tipo, filtro, motivo, pessoas, porNome, em, desfeito } = lote
  // With ten people, four names show and the text ends in "e mais 6"; with four or fewer, that
  // ending disappears.
  const nomes = pessoas.slice(0, NOMES_A_VISTA).map(({ nome }) => nome)
  return (
    <div className="min-w-0 flex-1 basis-72 text-xs break-words text-slate-600">
      <p className="flex flex-wrap items-center gap-x-2 text-sm text-slate-900">
        <b className="font-semibold">{NOMES_DOS_LOTES[tipo]}</b> {resumoDoLote(lote)}
        {desfeito && (
          <Selo tom={desfeito.inteiro ? 'neutro' : 'atencao'}>
            {desfeito.inteiro ? 'Desfeito' : 'Desfeito em parte'}
          </Selo>
        )}
      </p>
      <p>
        {filtro} — {nomes.join(', ')}
        {pessoas.length > nomes.length && ` e mais ${pessoas.length - nomes.length}`}
      </p>
      <p>
        Por {porNome} em {dataHoraBrAs(em)}: {motivo}
      </p>
      {desfeito && (
        <p>
          Desfeito por {desfeito.porNome} em {dataHoraBrAs(desfeito.em)}: {desfeito.motivo}
        </p>
      )}
      {desfeito?.parouEm && (
        <p className="text-amber-800">
          Por desfazer: {emPessoas(desfeito.parouEm.faltam)}. Se parou, aperte “Desfazer” para continuar.
        </p>
      )}
      {!!desfeito?.avisos.length && <p className="text-amber-800">{desfeito.avisos.join('; ')}.</p>}
    </div>
  )
}

export function AbaDosLotes({ gravacao: { direitos, ocupado, gravar } }: Pick<PropsDaAba, 'gravacao'>) {
  const [quantos, setQuantos] = useState(POR_VEZ)
  // Older batches come by raising the limit, 30, then 60, and not by a cursor. A full list is the
  // only sign that there may be more: with exactly 30 batches the button still shows, and it goes
  // away once the limit of 60 returns 30.
  const { data: lotes, carregando, erro } = useCollection('pontos_lotes', ordenarPor('em', 'desc'), limitar(quantos))
  const [escolhido, setEscolhido] = useState<LoteDePonto | null>(null)
  const [motivo, setMotivo] = useState('')
  // Null whenever no undo is running.
  const [andamento, setAndamento] = useState<Andamento | null>(null)

  // The reason is cleared together with the choice, or the next batch would open with the text
  // written for this one.
  function fechar() {
    setEscolhido(null)
    setMotivo('')
  }
  async function desfazer({ id }: LoteDePonto): Promise<string> {
    // The progress is cleared on success and on failure alike. When the undo fails, the lines
    // below do not run: the window stays open with the reason typed, ready for another try.
    const { avisos } = await desfazerLoteDePonto(id, motivo, setAndamento).finally(() => setAndamento(null))
    fechar()
    return fraseDoDesfeito(avisos)
  }

  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os lotes')} />
  return (
    <SecaoDaPagina>
      {carregando && <Esqueleto linhas={4} altura="h-14" />}
      {!carregando && !lotes.length && (
        <Vazio titulo="Nenhum lote ainda" dica="A presença que se grava e as batidas que se importam aparecem aqui." />
      )}
      <ul aria-label="Lotes" className="divide-y divide-slate-100">
        {lotes.map(lote => (
          <li key={lote.id} className="flex flex-wrap items-center gap-3 py-3">
            <DadosDoLote lote={lote} />
            {!lote.desfeito?.inteiro && (
              <Botao variante="escritorio" disabled={!direitos.gravar || ocupado} onClick={() => setEscolhido(lote)}>
                Desfazer
              </Botao>
            )}
          </li>
        ))}
      </ul>
      {lotes.length === quantos && (
        <Botao variante="secundario" onClick={() => setQuantos(quantos + POR_VEZ)}>
          Ver os mais antigos
        </Botao>
      )}
      {escolhido && (
        <Janela open size="lg" title="Desfazer o lote" subtitulo={resumoDoLote(escolhido)} aoFechar={fechar}>
          <Aviso className="mb-3">{O_QUE_SAI[escolhido.tipo]} Um mês de folha fechada fica como está.</Aviso>
          <MotivoEBotao motivo={motivo} mudar={setMotivo} exemplo="Ex.: período errado">
            <Botao
              variante="perigo"
              disabled={ocupado || !motivo.trim()}
              onClick={() => gravar(() => desfazer(escolhido))}
            >
              Desfazer lote
            </Botao>
          </MotivoEBotao>
          <BarraDeAndamento rotulo="Desfazendo, pessoa a pessoa: deixe esta página aberta" andamento={andamento} />
        </Janela>
      )}
    </SecaoDaPagina>
  )
}
