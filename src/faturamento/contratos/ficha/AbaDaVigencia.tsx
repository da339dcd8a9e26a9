/*
 * Shows a contract's term, its amendments and its documents, and opens the windows that change
 * them. What the user may do comes from two separate permissions, edit and insert, and the
 * termination acts on offer also depend on the terminations already recorded. A single state,
 * `aberta`, decides which window is on screen, and both windows close through the same function.
 */
import { useState } from 'react'
import { enviarDocumento } from '@/data/arquivos/documentoGuardado'
import { ListaDeDocumentos, NovoDocumento } from '@/data/arquivos/PastaDeDocumentos'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import type { Contrato } from '../../tipos'
import type { EncerramentoDeContrato } from '../contratoSituacao'
import { DOCUMENTOS_DOS_CONTRATOS, TIPOS_DE_DOCUMENTO_DO_CONTRATO } from '../documentosDoContrato'
import { JanelaDoAditivo } from './JanelaDoAditivo'
import { ATOS_DO_ENCERRAMENTO, atosPossiveis, JanelaDoEncerramento } from './JanelaDoEncerramento'
import { marcoDoAditivo } from './linhaDoTempoDoContrato'
import { LinhaDoMarco, Lista, type PropsDaAba } from './pecas'

/**
 * The upload writes `contratoId` into the record and the list searches by that same field in the
 * same collection, so the two must change together. `anexa` hides the upload form but leaves the
 * list visible.
 */
const CartaoDosDocumentos = ({ contrato: { id, clienteId }, anexa }: { contrato: Contrato; anexa: boolean }) => (
  <Cartao>
    <CartaoTitulo>Documentos</CartaoTitulo>
    <div className="flex flex-col gap-4">
      {anexa && (
        <NovoDocumento
          tipos={TIPOS_DE_DOCUMENTO_DO_CONTRATO}
          guardar={({ arquivo, por, ...sobre }) =>
            enviarDocumento({
              colecao: DOCUMENTOS_DOS_CONTRATOS,
              pasta: ['contratos', id],
              arquivo,
              registro: { ...sobre, contratoId: id, clienteId, enviadoPor: por },
            })
          }
        />
      )}
      <ListaDeDocumentos
        colecao={DOCUMENTOS_DOS_CONTRATOS}
        dono={['contratoId', id]}
        tipos={TIPOS_DE_DOCUMENTO_DO_CONTRATO}
      />
    </div>
  </Cartao>
)

export function AbaDaVigencia({ lido: { contrato, leitura, encerramentos, hoje } }: PropsDaAba) {
  const { ator } = useAuth()
  // Holds one window at a time; `null` means none is open.
  const [aberta, setAberta] = useState<'aditivo' | EncerramentoDeContrato['tipo'] | null>(null)
  const edita = !!ator && atorPode(ator, 'editar')
  // Insert alone allows attaching documents and recording terminations, but not reverting one.
  // Edit allows every possible act and the amendments, but doesn't by itself allow attaching. With
  // no `ator`, both are false.
  const insere = !!ator && atorPode(ator, 'inserir')
  // Voltar atrás também repõe o contrato como era.
  const atos = atosPossiveis(encerramentos).filter(tipo => edita || (insere && tipo !== 'revertido'))
  // The key is needed because the termination buttons are produced by a `map`.
  const botao = (janela: NonNullable<typeof aberta>, rotulo: string) => (
    <Botao key={janela} variante="secundario" onClick={() => setAberta(janela)}>
      {rotulo}
    </Botao>
  )
  const fechar = () => setAberta(null)
  // Amendments are listed in the reverse of their stored order; `toReversed` makes a copy, so the
  // contract's own array isn't altered. An amendment with no monthly value, or with zero, shows no
  // amount. Since 'aditivo' is handled first, the termination window receives nothing but
  // termination types.
  return (
    <div className="grid items-start gap-4 *:min-w-0 lg:grid-cols-2">
      <div className="flex flex-col gap-4">
        <Cartao>
          <CartaoTitulo>Vigência</CartaoTitulo>
          <p className="text-sm text-slate-900">{leitura.texto}</p>
          <p className="text-xs text-slate-600">
            Desde {diaBr(contrato.vigenciaInicio) || '—'},{' '}
            {contrato.vigenciaFim ? `até ${diaBr(contrato.vigenciaFim)}` : 'sem prazo final'}.
          </p>
          {atos.length > 0 && (
            <div className="mt-3 flex flex-wrap gap-2">
              {atos.map(tipo => botao(tipo, ATOS_DO_ENCERRAMENTO[tipo].rotulo))}
            </div>
          )}
        </Cartao>
        <Cartao>
          <CartaoTitulo acoes={edita && botao('aditivo', 'Registrar aditivo')}>Aditivos</CartaoTitulo>
          <Lista vazio="Nenhum aditivo registrado.">
            {(contrato.aditivos ?? []).toReversed().map(aditivo => (
              <LinhaDoMarco
                key={aditivo.id}
                marco={marcoDoAditivo(aditivo)}
                hoje={hoje}
                fim={!!aditivo.valorMensalCentavos && formatarCentavos(aditivo.valorMensalCentavos)}
              />
            ))}
          </Lista>
        </Cartao>
      </div>
      <CartaoDosDocumentos contrato={contrato} anexa={insere} />
      {aberta === 'aditivo' ? (
        <JanelaDoAditivo contrato={contrato} encerramentos={encerramentos} aoFechar={fechar} />
      ) : (
        aberta && (
          <JanelaDoEncerramento contrato={contrato} encerramentos={encerramentos} tipo={aberta} aoFechar={fechar} />
        )
      )}
    </div>
  )
}
