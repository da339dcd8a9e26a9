import { Aviso } from '@/data/ui/avisos/Aviso'

/** Em toda tela que manda por este número. */
export const AvisoConexaoNaoOficial = () => (
  <Aviso>
    <p className="font-semibold">
      Este número usa uma conexão NÃO OFICIAL do WhatsApp e pode ser bloqueado a qualquer momento.
    </p>
    <p>
      Use um <strong>chip dedicado</strong> (nunca o número principal da empresa nem o da API oficial). Aqueça o número
      por 2–3 semanas com conversas normais antes de mandar avisos. No grupo, só <strong>oferta neutra</strong> — nada
      de ordem, prazo, cobrança ou valor. Convite de escala, confirmação, termo e pagamento continuam pelo número
      oficial.
    </p>
  </Aviso>
)
