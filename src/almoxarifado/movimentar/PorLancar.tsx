/*
 * Shows the documents that are waiting to enter the stock and lets an authorised user either
 * record each one or declare that it didn't happen. PorLancar reads the pending ones and keeps
 * those whose kind of movement the user may record; each becomes a notice with the two actions.
 * Both actions go to the server with the id of the stored document, so its contents are not sent
 * again from here.
 */
import { onde } from '@nuvem/cliente/banco'
import { useState } from 'react'
import { horaDoInstante } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { permissaoDoMovimento } from '@/sessao/permissoes/acoes'
import { atorPode } from '@/sessao/permissoes/ator'
import { chamarAlmoxarifado } from '../saldos/chamarAlmoxarifado'
import { rotuloDoTipo, TIPOS_DE_MOVIMENTO } from '../saldos/vocabulario'
import type { DocumentoPorLancar } from '../tiposDoMaterial'

/** "Entrega · Ana · 2 itens" */
function oQueFoi({ documento: { tipo, linhas }, destino }: DocumentoPorLancar): string {
  const titulo = tipo === 'saida' ? 'Entrega' : rotuloDoTipo(tipo)
  // Drops the parts that are missing, so a document without a destination reads "Entrega · 2
  // itens", with no stray separator.
  return [titulo, destino?.nome, pluralizar(linhas.length, 'item', 'itens')].filter(Boolean).join(' · ')
}

function quemEQuando({ feitoPor, feitoEm, enviadoPor }: DocumentoPorLancar): string {
  const quem = feitoPor.nome || 'quem já não tem acesso'
  // Names the sender just when it is someone other than the author. The comparison is by uid,
  // since two people may share a name. The piece carries its own leading space and final comma to
  // fit the sentence: "..., enviado por Bia, e ainda fora do estoque".
  const outro = enviadoPor.uid === feitoPor.uid ? '' : ` enviado por ${enviadoPor.nome},`
  return `Feito por ${quem} em ${diaEMes(feitoEm)} às ${horaDoInstante(feitoEm)},${outro} e ainda fora do estoque`
}

function JanelaDoQueNaoHouve({ guardado, aoFechar }: { guardado: DocumentoPorLancar; aoFechar: () => void }) {
  const [motivo, setMotivo] = useState('')
  return (
    <JanelaDeAcao
      title="Não aconteceu"
      aoFechar={aoFechar}
      fraseDoErro={erro => (erro as Error).message}
      sair="Voltar"
      principal={{
        rotulo: 'Não aconteceu',
        oQueSeFazia: 'tirar o documento da lista',
        // Sends the reason as it stands when the button is pressed. If the call fails, nothing is
        // returned and the window shows the error's own message.
        async fazer() {
          await chamarAlmoxarifado({ acao: 'porLancarNegar', id: guardado.id, motivo })
          return 'Saiu da lista, e o estoque ficou como estava.'
        },
      }}
    >
      <p>{oQueFoi(guardado)}. O estoque não muda, e o documento fica guardado com o motivo.</p>
      <CampoForm label="Por quê" required>
        <CaixaDeTexto rows={3} maxLength={500} value={motivo} aoMudar={setMotivo} />
      </CampoForm>
    </JanelaDeAcao>
  )
}

function UmPorLancar({ guardado }: { guardado: DocumentoPorLancar }) {
  const [negando, setNegando] = useState(false)
  // While the recording is under way gravando disables both buttons, so the same document can't be
  // tapped twice, nor denied halfway through.
  const { gravar, gravando } = useGravacao({ frase: erro => (erro as Error).message })
  const lancar = () =>
    gravar(async () => {
      const { numero } = await chamarAlmoxarifado({ acao: 'porLancarLancar', id: guardado.id })
      return `Lançado com o número ${numero}.`
    })
  return (
    <Aviso
      gravidade="atencao"
      papel="status"
      acoes={
        <>
          <Botao variante="escritorio" disabled={gravando} onClick={lancar}>
            Lançar
          </Botao>
          <Botao variante="escritorio" disabled={gravando} onClick={() => setNegando(true)}>
            Não aconteceu
          </Botao>
        </>
      }
    >
      {quemEQuando(guardado)}: <b>{oQueFoi(guardado)}</b>
      {negando && <JanelaDoQueNaoHouve guardado={guardado} aoFechar={() => setNegando(false)} />}
    </Aviso>
  )
}

/** O que se fez sem sinal e quem o mandou já não podia gravar, para quem o pode. */
export function PorLancar() {
  const { ator } = useAuth()
  const pode = (tipo: string) => !!ator && atorPode(ator, permissaoDoMovimento(tipo) ?? '')
  // The hook has to run on each render, so a user who may record no kind at all passes semColecao
  // in place of the collection name instead of skipping the call. The condition keeps the
  // documents whose negado is null.
  const { data } = useCollection(
    Object.keys(TIPOS_DE_MOVIMENTO).some(pode) ? 'almox_por_lancar' : semColecao,
    onde('negado', '==', null),
  )
  // The permission is checked again for each document, as being allowed one kind opens the
  // collection but not the other kinds. The filter also makes a new array, so the sort, earliest
  // feitoEm first, doesn't reorder the data held by the hook.
  return data
    .filter(({ documento }) => pode(documento.tipo))
    .sort((a, b) => (a.feitoEm < b.feitoEm ? -1 : 1))
    .map(guardado => <UmPorLancar key={guardado.id} guardado={guardado} />)
}
