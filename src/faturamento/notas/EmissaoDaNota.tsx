/*
 * Shows a nota that has not been issued yet and lets the user preview, check and issue it. The
 * fatura and the lists are turned into a context, and the context into a draft with its problems;
 * the summary, the problem list and the buttons all follow from that pair. The answer from the
 * município is kept beside the draft it was asked for and disappears when the draft changes.
 * Issuing sends only the fatura id and a flag, not the draft on screen.
 */
import { useState } from 'react'
import { mesBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import type { Fatura } from '../tipos'
import { abrirPreviaDaNota } from './abrirPreviaDaNota'
import { contextoDaNota, type ListasDaNota } from './contextoDaNota'
import { enderecoDoTomador, enderecoEscrito } from './enderecoDoTomador'
import { EnderecoDoTomador } from './FormularioDoTomador'
import { ListaDeProblemasDaNota } from './ListaDeProblemasDaNota'
import { montarRascunhoDaNota } from './montarRascunhoDaNota'
import { consultarMunicipioDaNota, emitirNotaDaFatura } from './nfse'
import { bloqueia } from './problemas'
import { ResumoDaNota } from './ResumoDaNota'
import type { ConsultaAoMunicipio, RascunhoDaNota } from './tipos'
import { useAcaoDaNota } from './useAcaoDaNota'

/**
 * Resolves to a truthy value when the user agrees. It repeats the main data of the draft so that a
 * wrong tomador or amount can be noticed before a document with fiscal value goes out.
 */
const confirmarNotaReal = ({ prestador, tomador, competencia, servico, valores }: RascunhoDaNota) =>
  pedirConfirmacao({
    titulo: 'Emitir a nota fiscal real?',
    tom: 'atencao',
    mensagem: `${prestador.razaoSocial} está em produção: a nota que sai agora vale como documento fiscal — vai à prefeitura e ao cliente.\n\nPara testar, use Homologação em Configuração fiscal.`,
    detalhes: [
      { rotulo: 'Prestador', valor: prestador.razaoSocial },
      { rotulo: 'Tomador', valor: tomador.razaoSocial },
      { rotulo: 'Competência', valor: mesBr(competencia) },
      { rotulo: 'Município da prestação', valor: `${servico.municipioPrestacaoNome}/${servico.ufPrestacao}` },
      { rotulo: 'Valor do serviço', valor: formatarCentavos(valores.servicoCentavos) },
    ],
    aviso: 'Depois de emitida, a nota só se desfaz por cancelamento.',
    confirmar: 'Emitir a nota real',
    cancelar: 'Voltar',
  })

/**
 * Three outcomes: a failed consultation blocks in tone, returned avisos ask for attention, and an
 * empty list gives the green message.
 */
function RespostaDoMunicipio({ consulta, nota }: { consulta: ConsultaAoMunicipio; nota: RascunhoDaNota }) {
  const { ok, texto, avisos, competencia, aviso } = consulta
  if (!ok) return <Aviso gravidade="impede">{texto || 'A Sefin não respondeu os parâmetros do município.'}</Aviso>
  const { cTribNac, cTribMun } = nota.servico
  const semProblema = `A consulta ao município (competência ${mesBr(competencia)}) não apontou problema com o código ${cTribNac}${cTribMun ? ` e o código municipal ${cTribMun}` : ''}.`
  // Joining an empty list gives an empty string, which is falsy, so semProblema takes its place.
  // The separate aviso is added in both cases.
  return (
    <Aviso gravidade={avisos.length ? 'atencao' : 'certo'} papel="status">
      {avisos.join(' ') || semProblema} {aviso}
    </Aviso>
  )
}

/** A nota que ainda não saiu: o que vai nela, o que falta e o botão de emitir. */
export function EmissaoDaNota({ fatura, listas }: { fatura: Fatura; listas: ListasDaNota }) {
  // A single ocupado covers both consulting and issuing, so neither button can start while the
  // other action runs.
  const [{ ocupado, rodar }, notificar, { ator }] = [useAcaoDaNota(), useToast(), useAuth()]
  const [consultada, setConsultada] = useState<{ chave: string; consulta: ConsultaAoMunicipio }>()
  const contexto = contextoDaNota(fatura, listas)
  const { rascunho, problemas } = montarRascunhoDaNota(contexto)
  // The serialised draft serves as its fingerprint: if the amount goes from 10000 to 12000
  // centavos the text differs, and the earlier answer no longer counts.
  const [{ cliente }, chave] = [contexto, JSON.stringify(rascunho)]
  const consulta = consultada?.chave === chave ? consultada.consulta : null

  function verAPrevia() {
    // The preview takes problems, so the avisos are given that shape, with no hint on how to
    // correct them. Without a valid consultation this stays undefined.
    const doMunicipio = consulta?.avisos.map(texto => ({ texto, comoCorrigir: '' }))
    const falha = abrirPreviaDaNota(fatura, listas, doMunicipio)
    if (falha) notificar(falha, 'error')
  }
  // The chave stored is the one from the moment of the click. If the draft changes while the
  // answer is on its way, the keys differ and the answer is not shown.
  const consultar = () =>
    rodar(async () => setConsultada({ chave, consulta: await consultarMunicipioDaNota(fatura.id) }))
  // Only production asks first; a test nota goes straight out. The flag tells emitirNotaDaFatura
  // whether the fatura already carries a numeroNotaFiscal.
  async function emitir() {
    if (rascunho?.ambiente !== 'producao' || (await confirmarNotaReal(rascunho)))
      await rodar(() => emitirNotaDaFatura(fatura.id, !!fatura.numeroNotaFiscal))
  }

  // The address form needs both checks to fail: an address that is written but not usable is a
  // matter for the fiscal configuration, and typing it again would not help. Its key starts a
  // fresh form for another client.
  return (
    <div className="space-y-3">
      {rascunho && <ResumoDaNota {...rascunho} />}
      <ListaDeProblemasDaNota problemas={problemas} />
      {cliente && !enderecoDoTomador(cliente, listas.config) && !enderecoEscrito(cliente) && (
        <EnderecoDoTomador key={cliente.id} cliente={cliente} config={listas.config} />
      )}
      {consulta && rascunho && <RespostaDoMunicipio consulta={consulta} nota={rascunho} />}
      <div className="flex flex-wrap gap-2">
        {ator && atorPode(ator, 'inserir') && (
          <Botao disabled={ocupado || !rascunho || problemas.some(bloqueia)} onClick={emitir}>
            {rascunho?.ambiente === 'homologacao' ? 'Emitir a nota de teste' : 'Emitir a nota'}
          </Botao>
        )}
        <Botao variante="secundario" onClick={verAPrevia}>
          Ver a prévia
        </Botao>
        {rascunho?.provedor === 'nacional' && (
          <Botao variante="secundario" disabled={ocupado} onClick={consultar}>
            Conferir com o município
          </Botao>
        )}
      </div>
    </div>
  )
}
