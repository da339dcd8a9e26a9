/*
 * Asks for the eSocial download to start, go on or search again. The form holds the daily ceiling
 * and the extra CPFs; a click checks the CPFs, opens the confirmation with the chosen ceiling
 * written in it, and only the confirmed dialog sends the request to the server. What has been
 * downloaded so far arrives through `baixa`, which also decides the wording.
 */
import { useState } from 'react'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Botao } from '@/data/ui/pagina/Botao'
import type { PropsDaAba } from '../central/useCentral'
import { cpfsDigitados } from './cpfsDigitados'
import { ACESSOS_POR_DIA, type BaixaDoEsocial } from './tipos'

/** Deixa dois acessos para o contador. */
const TETO_PADRAO = 8
/**
 * Offered in this order, because the select is told not to sort.
 */
const TETOS = [2, 5, TETO_PADRAO, ACESSOS_POR_DIA]

interface Props extends PropsDaAba {
  baixa: BaixaDoEsocial | null | undefined
  haNaoAchados: boolean
}

export function PedidoDaBaixa({ central: { empresa, confirmar }, baixa, haNaoAchados }: Props) {
  const avisar = useToast()
  // Starts from the ceiling of the existing request, or 8 when there is none.
  const [teto, setTeto] = useState(baixa?.teto ?? TETO_PADRAO)
  const [extras, setExtras] = useState('')
  const titulo = baixa ? 'Continuar a trazer do eSocial' : 'Trazer do eSocial'

  // The buttons wrap this in an arrow function, since passing it straight to `onClick` would put
  // the click event in `recomecar` and turn every start into a new search.
  function comecarABaixar(recomecar = false) {
    // An empty field gives no CPFs and no refusal, so extras are optional. One invalid CPF stops
    // here, before the dialog opens.
    const { cpfs, recusa } = cpfsDigitados(extras)
    if (recusa) return avisar(recusa, 'error')
    confirmar({
      titulo: recomecar ? 'Procurar de novo quem não foi achado' : titulo,
      rotuloDoBotao: recomecar ? 'Procurar de novo' : 'Começar',
      texto: (
        <>
          <p>
            O sistema vai ler, na <b>produção</b> do eSocial, com o certificado da {empresa.nome}, o que já foi enviado
            em nome dela — por qualquer sistema. <b>Só leitura</b>: nada é enviado ao governo.
          </p>
          <p>
            O governo deixa a empresa fazer <b>10 acessos por dia</b> e nenhum do dia 1 ao 7 do mês. Este sistema vai
            usar até <b>{teto} por dia</b> e continua sozinho nos dias seguintes até terminar.
          </p>
          <p>Nada muda nas fichas: no fim, você compara pessoa por pessoa e escolhe o que gravar.</p>
        </>
      ),
      async aoConfirmar() {
        // The `typeof import` is only a type and is erased on build, so the server module is not
        // pulled into the browser. Spreading `false` adds nothing: without extras or a new search,
        // those keys are absent from the request.
        await pedirAoEsocial<typeof import('./servidor/baixarDoEsocial.acao')>({
          acao: 'baixarDoEsocial',
          empresaId: empresa.id,
          teto,
          ...(cpfs.length > 0 && { cpfsExtras: cpfs }),
          ...(recomecar && { recomecar }),
        })
        // Cleared only after the server accepts; if the request fails, the typed CPFs stay for
        // another try.
        setExtras('')
        avisar('Começou. A tela atualiza sozinha a cada passo.', 'success')
      },
    })
  }

  return (
    <div data-sem-aviso className="flex flex-wrap items-end gap-3">
      <CampoForm label="Acessos por dia" className="w-36">
        <Selecao
          value={teto}
          ordenar={false}
          aoEscolher={valor => setTeto(Number(valor))}
          opcoes={TETOS.map(quantos => ({ id: String(quantos), nome: `Até ${quantos}` }))}
        />
      </CampoForm>
      <CampoForm label="Outros CPFs, de quem não tem ficha" className="min-w-56 flex-1">
        <CampoTexto value={extras} aoMudar={setExtras} placeholder="Separados por vírgula" />
      </CampoForm>
      {haNaoAchados && (
        <Botao variante="secundario" onClick={() => comecarABaixar(true)}>
          Procurar de novo
        </Botao>
      )}
      <Botao onClick={() => comecarABaixar()}>{baixa ? 'Continuar' : titulo}</Botao>
    </div>
  )
}
